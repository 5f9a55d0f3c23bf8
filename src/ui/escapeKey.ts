import { topLayer } from './Layer';
import { pages } from './Pages';

/**
 * Escape does on a page what the phone's back key does, short of leaving it: the page hears of it as `backkey`.
 * When it has nothing to close and is a dialog, the dialog closes. Layers over the page have an Escape of their own.
 */
addEventListener('keydown', event => {
  const page = pages.active;
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
  if (!page || topLayer() !== document.body) return;
  event.preventDefault(); // a browser's own Escape would close what opens now
  const press = new Event('backkey', { bubbles: true, cancelable: true });
  if (page.dispatchEvent(press) && page.matches('.ui-dialog'))
    page.querySelector<HTMLElement>('.ui-header [data-close]')?.click();
});
