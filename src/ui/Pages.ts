import { focusPlace, giveFocus, isFocusFree, placesLeft, startOf } from './focusPlace';
import { focusLater, focusOrigins } from './Layer';

/** 'none' puts a page in the place of another at once, such as its newer copy; what is open over it stays open. */
export type Transition = 'forward' | 'back' | 'none';

interface ShowOptions {
  transition?: Transition;
  /** Runs before `show` returns, with the page laid out: the time to scroll and to take the old page away. */
  onBegin?(): void;
  /** Runs after `show` has returned: when the page stands still, or when another change overtakes this one. */
  onShown?(): void;
}

interface Change {
  page: HTMLElement;
  transition: Transition;
  onShown?(): void;
}

type Listener = (page: HTMLElement, transition: Transition) => void;

/** Runs a caller's function; a fault in it must not leave the screen between two pages. */
function run(callback?: () => void): void {
  try {
    callback?.();
  } catch (error) {
    reportError(error);
  }
}

/** One page is on screen; the others wait in the document, hidden. */
class Pages {
  private _active: HTMLElement | null = null;
  private _change: Change | undefined;
  private readonly _listeners = new Set<Listener>();

  /** The page shown last, also when it has been taken out of the document since. */
  get active(): HTMLElement | null {
    return this._active;
  }

  show(page: HTMLElement, { transition = 'forward', onBegin, onShown }: ShowOptions = {}): void {
    this._complete();
    const change: Change = { page, transition, onShown };
    this._change = change;
    if (page !== this._active || !page.isConnected) this._activate(page, transition);
    run(onBegin);
    const complete = () => {
      if (this._change === change) this._complete();
    };
    const finish = () =>
      void Promise.allSettled(page.getAnimations().map(({ finished }) => finished)).then(complete);
    // Asked before the frame that draws the page, the browser would style it twice.
    if (transition === 'none') queueMicrotask(complete);
    else if (document.hidden) finish();
    else requestAnimationFrame(finish);
  }

  /** Tells each page that comes on screen, before its `onBegin`. */
  onChange(listener: Listener): () => void {
    this._listeners.add(listener);
    return () => this._listeners.delete(listener);
  }

  private _activate(page: HTMLElement, transition: Transition): void {
    const left = this._active;
    const place = left && (focusPlace(left) ?? focusOrigins().find(find => left.contains(find() ?? null)));
    if (place) placesLeft.set(left, place);
    if (!page.isConnected) document.body.append(page);
    left?.classList.remove('ui-active');
    page.classList.add('ui-page', 'ui-active', `ui-${transition}`);
    this._active = page;
    for (const listener of [...this._listeners]) run(() => listener(page, transition));
  }

  private _complete(): void {
    const change = this._change;
    if (!change) return;
    this._change = undefined;
    change.page.classList.remove(`ui-${change.transition}`);
    run(change.onShown);
    if (change.page === this._active) this._focus(change);
  }

  /** Whoever works by keyboard or ear goes on at the page's heading, or on the way back where they left it. */
  private _focus({ page, transition }: Change): void {
    const before = transition === 'back' ? placesLeft.get(page) : undefined;
    const places = [before ?? [], () => startOf(page)].flat();
    if (focusLater(...places)) return;
    for (const find of places) if (isFocusFree()) giveFocus(find());
  }
}

export const pages = new Pages();
