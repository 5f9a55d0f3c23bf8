import './Layer.css';
import { type FocusPlace, focusPlace, giveFocus, isFocusFree, startLater } from './focusPlace';
import { lockScroll } from './lockScroll';

interface OpenLayer {
  dialog: HTMLDialogElement;
  /** Where the focus was before, the latest place first. */
  origins: FocusPlace[];
  /** Absent where only its owner closes it. */
  dismiss?: () => void;
}

const layers: OpenLayer[] = [];

/** Where something must stand to be seen, felt and heard now: an open layer makes all outside it inert. */
export function topLayer(): HTMLElement {
  return layers.at(-1)?.dialog ?? document.body;
}

/** Where the focus was before the open layers took it, the latest place first. */
export function focusOrigins(): readonly FocusPlace[] {
  return layers.at(-1)?.origins ?? [];
}

/**
 * For the phone's back key, which closes what lies on top before it leaves the page. False when there is nothing to
 * close. What lies under a load mask stays open until the work is done, and so does the page.
 */
export function dismissTopLayer(): boolean {
  if (document.fullscreenElement) {
    void document.exitFullscreen(); // a video's
    return true;
  }
  const isOpen = layers.some(({ dismiss }) => dismiss);
  layers.at(-1)?.dismiss?.();
  return isOpen;
}

/** For a page that comes on screen beneath open layers: it has the focus once they are closed. False when none is open. */
export function focusLater(...places: FocusPlace[]): boolean {
  for (const { origins } of layers) origins.push(...places);
  return layers.length > 0;
}

let onTop: { element: Element; onMoved: () => void } | undefined;

/** Shows an element above all layers, also those that open later. The one before it stays where it is. */
export function keepOnTop(element: Element, onMoved: () => void): void {
  onTop = { element, onMoved };
  topLayer().append(element);
}

function carryOnTop(): void {
  const top = topLayer();
  if (!onTop?.element.isConnected || onTop.element.parentElement === top) return;
  onTop.onMoved();
  top.append(onTop.element);
}

/**
 * Opens a dialog that fills the screen, its content somewhere inside. What lies beneath neither scrolls nor
 * feels a tap nor has the focus. Escape closes it, a tap beside the content, and `[data-close]` inside, unless
 * it is not `dismissible`. Returns what closes it.
 */
export function openLayer(
  dialog: HTMLDialogElement,
  onClosed: () => void,
  { dismissible = true } = {},
): () => void {
  const layer: OpenLayer = { dialog, origins: [focusPlace(document.body) ?? [], focusOrigins()].flat() };
  const end = new AbortController();
  const { signal } = end;
  let pressedBeside = false;

  const close = () => {
    if (signal.aborted) return;
    end.abort();
    layers.splice(layers.indexOf(layer), 1);
    unlock();
    carryOnTop();
    dialog.close();
    if (isFocusFree()) {
      const origin = layer.origins.map(find => find()).find(place => place);
      // A page that is still coming gives itself the focus.
      const page = () =>
        layers.at(-1)?.dialog ?? document.querySelector('.ui-active:not(.ui-forward, .ui-back)');
      if (origin) giveFocus(origin);
      else startLater(page);
    }
    onClosed();
  };

  if (dismissible) layer.dismiss = close;
  // The event comes later than the act: the dialog may have been opened again by then.
  const closedByItself = () => {
    if (!dialog.open) close();
  };
  dialog.addEventListener('close', closedByItself, { signal });
  dialog.addEventListener(
    'keydown',
    event => {
      if (event.key !== 'Escape' || event.defaultPrevented) return;
      event.preventDefault(); // a browser's own Escape may close several dialogs at once
      if (dismissible) close();
    },
    { signal },
  );
  dialog.addEventListener('pointerdown', ({ target }) => (pressedBeside = target === dialog), { signal });
  dialog.addEventListener(
    'click',
    ({ target }) => {
      const isBeside = pressedBeside && target === dialog;
      const isCloseControl = target instanceof Element && target.closest('[data-close]') !== null;
      if (dismissible && (isBeside || isCloseControl)) close();
    },
    { signal },
  );

  dialog.classList.add('ui-layer');
  const unlock = lockScroll();
  layers.push(layer);
  dialog.showModal();
  carryOnTop();
  return close;
}
