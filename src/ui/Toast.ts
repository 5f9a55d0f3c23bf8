import './Toast.css';
import success from '@fortawesome/fontawesome-free/svgs/solid/circle-check.svg?raw';
import error from '@fortawesome/fontawesome-free/svgs/solid/circle-exclamation.svg?raw';
import information from '@fortawesome/fontawesome-free/svgs/solid/circle-info.svg?raw';
import warning from '@fortawesome/fontawesome-free/svgs/solid/triangle-exclamation.svg?raw';
import { messageStart } from './bars';
import { addIcons } from './Icon';
import { keepOnTop } from './Layer';
import { type Markup, markup } from './Markup';
import { pages } from './Pages';

addIcons({ information, success, warning, error });

export type ToastKind = 'information' | 'success' | 'warning' | 'error';

export interface ToastOptions {
  kind?: ToastKind;
  /** Milliseconds until it goes by itself. */
  timeout?: number;
  /**
   * For what stands nowhere else, such as words that were not stored: it stays until its button closes it. Others that
   * come meanwhile are shown first.
   */
  untilRead?: boolean;
  /** For what nobody has asked for: it is left out while another toast is on screen. */
  givesWay?: boolean;
  /** Anybody may read it: it is shown on a page with `data-outside`, too, where all others wait. */
  isOutside?: boolean;
  /** Runs when the user taps it: on its words, where it leads somewhere; with `untilRead` on its button. */
  onTap?(): void;
}

interface Toast {
  untilRead: boolean;
  isOutside: boolean;
  /** Who waits until it has been read. */
  readers: ((isRead: boolean) => void)[];
  /** It tells of the user's own work, and has been seen by who goes on to the next page. */
  isDone(): boolean;
  show(): void;
  /** Below whose page it is. */
  place(): void;
  hide(): void;
  /** Takes it away, as does `close`, which counts as read. */
  remove(): void;
  close(): void;
}

const toasts: Toast[] = [];
/** The last of those that the page on screen may show. */
let shown: Toast | undefined;
pages.onChange((_page, transition) => {
  if (transition === 'forward') closeDoneToast();
  refresh();
  shown?.place();
});

function refresh(): void {
  const isOutside = pages.active?.matches('[data-outside]');
  const next = toasts.filter(toast => toast.isOutside || !isOutside).at(-1);
  if (next === shown) return;
  shown?.hide();
  shown = next;
  next?.show();
}

/** For what opens next: it may be about another patient. */
export function closeDoneToast(): void {
  if (shown?.isDone()) shown.close();
}

/**
 * Shows a short message at the top of the screen, below whose page it is, in the place of the one before. Returns what
 * takes it away.
 */
export function showToast(text: string | Markup, options: ToastOptions = {}): () => void {
  const { kind = 'information', timeout = 4000, untilRead = false, givesWay = false, onTap } = options;
  const { isOutside = false } = options;
  if (givesWay && toasts.length > 0) return () => {};
  const urgent = kind === 'warning' || kind === 'error';
  const leads = onTap !== undefined && !untilRead;
  const element = markup`
    <div class="ui-toast ui-toast-${kind}" role="${urgent ? 'alert' : 'status'}">
      <ui-icon name="${kind}"></ui-icon>
      <div class="ui-toast-text"${leads && markup` role="button" tabindex="0"`}>${text}</div>
      <button type="button" class="ui-icon-button" aria-label="Close"><ui-icon name="close"></ui-icon></button>
    </div>`.toElement();

  let origin: EventTarget | null = null;
  element.addEventListener('focusin', ({ relatedTarget }) => {
    origin = relatedTarget;
  });
  // A screen reader tells what is not urgent only when it comes into a region that is already there, and it breaks
  // off when the next page takes the focus.
  const speech = setTimeout(() => {
    const words = element.querySelector('.ui-toast-text');
    if (!urgent) words?.replaceChildren(...words.cloneNode(true).childNodes);
  }, 400);
  const remove = () => {
    clearTimeout(speech);
    const place = toasts.indexOf(toast);
    if (place < 0) return;
    toasts.splice(place, 1);
    refresh();
  };
  const close = () => {
    remove();
    for (const tell of toast.readers.splice(0)) tell(true);
  };
  let start = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const toast: Toast = {
    untilRead,
    isOutside,
    readers: [],
    remove,
    close,
    isDone: () => kind === 'success' && !untilRead && Date.now() - start > 1000,
    place: () => {
      const start = messageStart();
      element.style.setProperty('--below', `${Math.min(start + 4, innerHeight / 3)}px`);
      element.classList.toggle('ui-toast-aside', start === 0);
    },
    show: () => {
      start = Date.now();
      if (!untilRead) timer = setTimeout(close, timeout);
      toast.place();
      keepOnTop(element);
    },
    hide: () => {
      clearTimeout(timer);
      const hadFocus = element.contains(document.activeElement);
      element.remove();
      if (hadFocus && origin instanceof HTMLElement) origin.focus({ preventScroll: true });
    },
  };
  element.addEventListener('click', event => {
    event.stopPropagation();
    const isClosed = event.target instanceof Element && event.target.closest('button') !== null;
    if (untilRead && !isClosed) return;
    close();
    if (untilRead || !isClosed) onTap?.(); // who only wants it away stays where they are
  });
  element.addEventListener('keydown', ({ key, target }) => {
    if (leads && key === 'Enter' && target instanceof HTMLDivElement) target.click();
  });
  const former = shown;
  toasts.push(toast);
  refresh();
  if (shown === toast && !former?.untilRead) former?.close();
  return close;
}

/** For who knows that the toast on screen is out of date. One that has to be read stays. */
export function closeToast(): void {
  if (!shown?.untilRead) shown?.close();
}

/** Of whoever has used the app until now. Returns what brings those back that have to be read, for the same user. */
export function closeInsideToasts(): () => void {
  const inside = toasts.filter(({ isOutside }) => !isOutside);
  for (const { untilRead, readers, remove } of inside) {
    remove();
    if (!untilRead) for (const tell of readers.splice(0)) tell(false);
  }
  return () => {
    toasts.unshift(...inside.filter(({ untilRead }) => untilRead));
    refresh();
  };
}

/** Comes when the newest message has been read, or has gone by itself; false when its user has left the app before. */
export function whenToastRead(): Promise<boolean> {
  return new Promise(resolve => {
    const newest = toasts.at(-1);
    if (newest) newest.readers.push(resolve);
    else resolve(true);
  });
}
