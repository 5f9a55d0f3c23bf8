import './Popup.css';
import { autoUpdate, computePosition, flip, offset, shift } from '@floating-ui/dom';
import { footStart } from './bars';
import { openLayer } from './Layer';
import { markup } from './Markup';
import { moveByArrows } from './moveByArrows';
import { pages } from './Pages';
import { closeDoneToast } from './Toast';

interface PopupOptions {
  /** The element it opens at; otherwise it stands in the middle, and a menu is a sheet at the lower edge. */
  at?: Element;
  dim?: boolean;
  /** Rows to choose from. */
  menu?: boolean;
  /** Its name for a screen reader; otherwise its heading, or all of its text. */
  label?: string;
  /** Runs once, after the popup has left the document. */
  onClosed?(): void;
}

interface OpenPopup {
  box: HTMLElement;
  at?: Element;
  close(): void;
}

/** The one on top last. */
const open: OpenPopup[] = [];

/**
 * Shows an element in a popup over the page. `[data-close]` inside closes it, Escape, a tap beside it, and the way to
 * another page. Any other popup gives way, unless this one opens at something in it, or is a question: `data-over`.
 */
export function openPopup(element: HTMLElement, options: PopupOptions = {}): { close(): void } {
  const { at, dim = false, menu = false, label, onClosed } = options;
  const isOver = () => element.matches('[data-over]') || (at && open.at(-1)?.box.contains(at));
  while (open.length > 0 && !isOver()) closePopup();
  if (dim) closeDoneToast();
  const dialog = document.createElement('dialog');
  const box = document.createElement('div');
  box.className = 'ui-popup';
  box.classList.toggle('ui-menu', menu);
  box.tabIndex = -1;
  box.autofocus = true;
  box.append(element);
  // Not everybody knows that a tap beside a menu closes it.
  if (menu && !element.querySelector('[data-close], .ui-buttons'))
    box.append(
      markup`<button type="button" class="ui-menu-close" data-close tabindex="0"><ui-icon name="close"></ui-icon>Close</button>`.toElement(),
    );
  if (menu)
    box.addEventListener('keydown', event =>
      moveByArrows(event, [...box.querySelectorAll<HTMLElement>('button:enabled:not([tabindex]), a[href]')]),
    );
  dialog.classList.toggle('ui-dim', dim);
  // What it shows may still be loading.
  const name = () => {
    dialog.ariaLabel = label ?? nameOf(box);
  };
  const content = new MutationObserver(() => {
    name();
    showEdge(box);
  });
  content.observe(box, { childList: true, subtree: true });
  name();
  dialog.append(box);
  document.body.append(dialog);

  const close = openLayer(dialog, () => {
    stopPlacing?.();
    stopWatching();
    content.disconnect();
    size.disconnect();
    open.splice(open.indexOf(popup), 1);
    for (const other of open.filter(({ at }) => at && box.contains(at))) other.close();
    dialog.remove();
    ignoreSecondTap();
    onClosed?.();
  });
  const size = new ResizeObserver(() => showEdge(box));
  size.observe(box);
  box.addEventListener('scroll', () => showEdge(box), { passive: true });
  const stopPlacing = at?.getClientRects().length ? place(box, at) : undefined;
  const stopWatching = pages.onChange((_, transition) => transition !== 'none' && close());
  const popup = { box, at, close };
  open.push(popup);
  return { close };
}

/** Whether it goes on below its edge, or below the buttons that stay there. */
function showEdge(box: HTMLElement): void {
  const covered = box.getBoundingClientRect().bottom - footStart(box);
  box.style.setProperty('--edge', `calc(${covered}px - ${getComputedStyle(box).paddingBottom})`);
  box.classList.toggle('ui-goes-on', box.scrollHeight - box.clientHeight - box.scrollTop > 8);
}

let ignoring: ReturnType<typeof setTimeout> | undefined;

/**
 * What a popup has covered does not feel the second tap of a double one. An animation of the body would do it too,
 * but Chromium may then keep the whole page inert, as it was below the popup.
 */
function ignoreSecondTap(): void {
  clearTimeout(ignoring);
  document.body.style.pointerEvents = 'none';
  ignoring = setTimeout(() => {
    document.body.style.pointerEvents = '';
  }, 300);
}

/** Closes the popup on top; false when there is none. */
export function closePopup(): boolean {
  const popup = open.at(-1);
  popup?.close();
  return popup !== undefined;
}

function nameOf(element: HTMLElement): string {
  const named = element.querySelector('h1, h2, h3, h4') ?? element;
  return (named.textContent ?? '').replace(/\s+/g, ' ').trim();
}

function place(box: HTMLElement, at: Element): () => void {
  box.classList.add('ui-placed');
  return autoUpdate(at, box, async () => {
    if (!at.getClientRects().length) return;
    const { x, y } = await computePosition(at, box, {
      strategy: 'fixed',
      placement: 'bottom',
      middleware: [offset(8), flip(), shift({ padding: 12, crossAxis: true })],
    });
    box.style.left = `${x}px`;
    box.style.top = `${y}px`;
  });
}
