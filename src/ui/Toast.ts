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
  /** Runs when the user taps it: on its words, where it leads somewhere; with `untilRead` on its button. */
  onTap?(): void;
}

interface Toast {
  untilRead: boolean;
  /** It tells of the user's own work, and has been seen by who goes on to the next page. */
  isDone(): boolean;
  show(): void;
  /** Below whose page it is. */
  place(): void;
  hide(): void;
  close(): void;
}

/** The last one is on screen. */
const toasts: Toast[] = [];
pages.onChange((_page, transition) => {
  if (transition === 'forward') closeDoneToast();
  toasts.at(-1)?.place();
});

/** For what opens next: it may be about another patient. */
export function closeDoneToast(): void {
  const toast = toasts.at(-1);
  if (toast?.isDone()) toast.close();
}

/**
 * Shows a short message at the top of the screen, below whose page it is, in the place of the one before. Returns what
 * takes it away.
 */
export function showToast(text: string | Markup, options: ToastOptions = {}): () => void {
  const { kind = 'information', timeout = 4000, untilRead = false, givesWay = false, onTap } = options;
  if (givesWay && toasts.length > 0) return () => {};
  closeToast();
  toasts.at(-1)?.hide();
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
  const close = () => {
    clearTimeout(timer);
    clearTimeout(speech);
    const place = toasts.indexOf(toast);
    if (place < 0) return;
    toast.hide();
    toasts.splice(place, 1);
    if (place === toasts.length) toasts.at(-1)?.show();
  };
  const start = Date.now();
  const toast: Toast = {
    untilRead,
    close,
    isDone: () => kind === 'success' && !untilRead && Date.now() - start > 1000,
    place: () => {
      const start = messageStart();
      element.style.setProperty('--below', `${Math.min(start + 4, innerHeight / 3)}px`);
      element.classList.toggle('ui-toast-aside', start === 0);
    },
    show: () => {
      toast.place();
      keepOnTop(element);
    },
    hide: () => {
      const hadFocus = element.contains(document.activeElement);
      element.remove();
      if (hadFocus && origin instanceof HTMLElement) origin.focus({ preventScroll: true });
    },
  };
  const timer = untilRead ? undefined : setTimeout(close, timeout);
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
  toasts.push(toast);
  toast.show();
  return close;
}

/** For who knows that the toast on screen is out of date. One that has to be read stays. */
export function closeToast(): void {
  const toast = toasts.at(-1);
  if (toast && !toast.untilRead) toast.close();
}
