import { part } from '../app/pages/part';
import './itemsPopup.css';
import type { Named } from './named';

/** What the questions about items have in common: each names them all, and has one button that goes on. */
export function setUpItemsPopup(popup: HTMLElement, items: readonly Named[], confirmed: () => void): void {
  const buttons = part(popup, '.ui-buttons', HTMLElement);
  // Below many items, or one of many lines, nobody would see what else is asked.
  const [first, another] = items;
  if (another || (first && first.subject.length > 200)) buttons.before(part(popup, 'ul', HTMLElement));
  const area = popup.querySelector('textarea');
  area?.addEventListener('focus', () => area.scrollIntoView({ block: 'nearest' }));
  part(buttons, '.k7r-dm-confirm-btn', HTMLButtonElement).addEventListener('click', confirmed);
}
