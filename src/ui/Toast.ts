import './Toast.css';
import success from '@fortawesome/fontawesome-free/svgs/solid/circle-check.svg?raw';
import error from '@fortawesome/fontawesome-free/svgs/solid/circle-exclamation.svg?raw';
import information from '@fortawesome/fontawesome-free/svgs/solid/circle-info.svg?raw';
import warning from '@fortawesome/fontawesome-free/svgs/solid/triangle-exclamation.svg?raw';
import { headerEnd } from './bars';
import { addIcons } from './Icon';
import { keepOnTop } from './Layer';
import { type Markup, markup } from './Markup';

addIcons({ information, success, warning, error });

export type ToastKind = 'information' | 'success' | 'warning' | 'error';

export interface ToastOptions {
  kind?: ToastKind;
  /** Milliseconds until it goes by itself. */
  timeout?: number;
  /** Runs when the user taps it away. */
  onTap?(): void;
}

let closeCurrent: (() => void) | undefined;

/** Shows a short message at the top of the screen, below whose page it is, in the place of the one before. */
export function showToast(text: string | Markup, options: ToastOptions = {}): void {
  const { kind = 'information', timeout = 4000, onTap } = options;
  closeCurrent?.();
  const urgent = kind === 'warning' || kind === 'error';
  const toast = markup`
    <div class="ui-toast ui-toast-${kind}" role="${urgent ? 'alert' : 'status'}">
      <ui-icon name="${kind}"></ui-icon>
      <div class="ui-toast-text">${text}</div>
      <button type="button" class="ui-icon-button" aria-label="Close"><ui-icon name="close"></ui-icon></button>
    </div>`.toElement();

  let origin: EventTarget | null = null;
  toast.addEventListener('focusin', ({ relatedTarget }) => {
    origin = relatedTarget;
  });
  const close = () => {
    clearTimeout(timer);
    clearTimeout(speech);
    const hadFocus = toast.contains(document.activeElement);
    toast.remove();
    if (hadFocus && origin instanceof HTMLElement) origin.focus({ preventScroll: true });
    if (closeCurrent === close) closeCurrent = undefined;
  };
  const timer = setTimeout(close, timeout);
  // A screen reader tells what is not urgent only when it comes into a region that is already there, and it breaks
  // off when the next page takes the focus.
  const speech = setTimeout(() => {
    const words = toast.querySelector('.ui-toast-text');
    if (!urgent) words?.replaceChildren(...words.cloneNode(true).childNodes);
  }, 400);
  closeCurrent = close;
  toast.style.setProperty('--below', `${Math.min(headerEnd() + 4, innerHeight / 3)}px`);
  toast.addEventListener('click', event => {
    event.stopPropagation();
    close();
    onTap?.();
  });
  keepOnTop(toast);
}

export function closeToast(): void {
  closeCurrent?.();
}
