import './Toast.css';
import success from '@fortawesome/fontawesome-free/svgs/solid/circle-check.svg?raw';
import error from '@fortawesome/fontawesome-free/svgs/solid/circle-exclamation.svg?raw';
import information from '@fortawesome/fontawesome-free/svgs/solid/circle-info.svg?raw';
import warning from '@fortawesome/fontawesome-free/svgs/solid/triangle-exclamation.svg?raw';
import { onBarsChange } from './bars';
import { addIcons } from './Icon';
import { keepOnTop } from './Layer';
import { type Markup, markup } from './Markup';
import { messagePlace } from './messagePlace';
import { pages } from './Pages';

addIcons({ information, success, warning, error });

export type ToastKind = 'information' | 'success' | 'warning' | 'error';

interface ToastOptions {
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
  /**
   * For news that has to be seen, such as a new alert: it waits while a message about the user's own work is on screen, and
   * comes back when another one has taken its place before it could be read.
   */
  isNews?: boolean;
  /**
   * Names the deed that it tells of, or is the component that tries it again. Once that is done, what was told of its
   * failures goes, also when it waits to be read.
   */
  about?: string | object;
  /** Anybody may read it: it is shown on a page with `data-outside`, too, where all others wait. */
  isOutside?: boolean;
  /** Runs when the user taps it: on its words, where it leads somewhere; with `untilRead` on one of its buttons. */
  onTap?(tapped: EventTarget | null): void;
}

interface Toast {
  about: string | object | undefined;
  untilRead: boolean;
  isNews: boolean;
  isOutside: boolean;
  /** Who waits until it has been read. */
  readers: ((isRead: boolean) => void)[];
  /** It tells of a success, and has been there long enough to go with its page. */
  isDone(): boolean;
  isSeen(): boolean;
  /** Its user has to know it, and can't have read it yet. */
  isMissed(): boolean;
  show(): void;
  /** Its time begins anew. */
  start(): void;
  /** Where it hides neither whose page it is nor what stands there. */
  place(): void;
  hide(): void;
  /** Takes it away, as does `close`, which counts as read unless told otherwise. */
  remove(): void;
  close(isRead?: boolean): void;
}

const toasts: Toast[] = [];
/** The last of those that the page on screen may show. */
let shown: Toast | undefined;
pages.onChange((_page, transition) => {
  if (transition === 'forward') closeDoneToast();
  refresh();
  shown?.place();
});
onBarsChange(() => shown?.place());
// What slides in has its buttons elsewhere until it stands.
addEventListener('animationend', ({ target }) => {
  if (target instanceof Element && target.matches('.ui-active, .ui-popup, .ui-panel')) shown?.place();
});
// Nobody reads what comes while the phone lies in a pocket.
document.addEventListener('visibilitychange', () => shown?.start());

function refresh(): void {
  const isOutside = pages.active?.matches('[data-outside]');
  const next = toasts.filter(toast => toast.isOutside || !isOutside).at(-1);
  if (next === shown) return;
  shown?.hide();
  shown = next;
  next?.show();
}

/** A finger on its way to a toast that goes by itself hits nothing beneath it. */
function shieldPlace(toast: HTMLElement): void {
  const { left, top, width, height } = toast.getBoundingClientRect();
  const place = document.createElement('div');
  place.className = 'ui-toast-place';
  place.style.cssText = `left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px`;
  toast.after(place);
  setTimeout(() => place.remove(), 300);
}

/** Takes away a success that has been read: what opens next may be about another patient. */
export function closeDoneToast(): void {
  if (shown?.isDone()) shown.close();
}

/**
 * Shows a short message in the place of the one before: at the top of the screen, below whose page it is, unless it would
 * hide there what can be read. Returns what takes it away.
 */
export function showToast(text: string | Markup, options: ToastOptions = {}): () => void {
  const { kind = 'information', timeout = 4000, untilRead = false, givesWay = false, onTap } = options;
  const { about, isNews = false, isOutside = false } = options;
  if (givesWay && toasts.length > 0) return () => {};
  const urgent = kind === 'warning' || kind === 'error';
  const leads = onTap !== undefined && !untilRead;
  const element = markup`
    <div class="ui-toast ui-toast-${kind}">
      <ui-icon name="${kind}"></ui-icon>
      <div class="ui-toast-text"${leads && markup` role="button" tabindex="0"`}>${text}</div>
      <button type="button" class="ui-icon-button" aria-label="Close"><ui-icon name="close"></ui-icon></button>
    </div>`.toElement();

  let origin: EventTarget | null = null;
  element.addEventListener('focusin', ({ relatedTarget }) => {
    origin = relatedTarget;
  });
  const remove = () => {
    const place = toasts.indexOf(toast);
    if (place < 0) return;
    toasts.splice(place, 1);
    refresh();
  };
  const close = (isRead = true) => {
    remove();
    for (const tell of toast.readers.splice(0)) tell(isRead);
  };
  let since = Number.POSITIVE_INFINITY; // when it came on screen
  const isShownFor = (milliseconds: number) => !document.hidden && Date.now() - since > milliseconds;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let speech: ReturnType<typeof setTimeout> | undefined;
  const toast: Toast = {
    about,
    untilRead,
    isNews,
    isOutside,
    readers: [],
    remove,
    close,
    isDone: () => kind === 'success' && !untilRead && isShownFor(1000),
    isSeen: () => isShownFor(2000),
    isMissed: () => untilRead || (urgent && !onTap && !toast.isSeen()),
    place: () => {
      const { side, distance } = messagePlace(element);
      element.style.setProperty('--distance', `${distance}px`);
      element.classList.toggle('ui-toast-below', side === 'bottom');
      element.classList.toggle('ui-toast-aside', side === 'top' && distance === 0);
    },
    start: () => {
      clearTimeout(timer);
      since = Date.now();
      const goByItself = () => {
        shieldPlace(element);
        close();
      };
      if (!untilRead && !document.hidden) timer = setTimeout(goByItself, timeout);
    },
    show: () => {
      toast.start();
      Object.assign(element, { role: urgent ? 'alert' : 'status', ariaLabel: null });
      const place = () => shown === toast && toast.place();
      // A layer that opens or closes takes it along: that is no reason to read it out again.
      keepOnTop(element, () => {
        if (isShownFor(1000)) Object.assign(element, { role: 'region', ariaLabel: 'Message' });
        requestAnimationFrame(place);
      });
      toast.place();
      requestAnimationFrame(place); // who tells something may scroll to what it is about
      // A screen reader tells what is not urgent only when it comes into a region that is already there, and it breaks
      // off when the next page takes the focus.
      speech = setTimeout(() => {
        const words = element.querySelector('.ui-toast-text');
        if (!urgent) words?.replaceChildren(...words.cloneNode(true).childNodes);
      }, 400);
    },
    hide: () => {
      if (!toast.isSeen()) since = Number.POSITIVE_INFINITY; // nobody reads it while it waits
      clearTimeout(timer);
      clearTimeout(speech);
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
    if (untilRead || !isClosed) onTap?.(event.target); // who only wants it away stays where they are
  });
  element.addEventListener('keydown', ({ key, target }) => {
    if (leads && key === 'Enter' && target instanceof HTMLDivElement) target.click();
  });
  if (kind !== 'error') closeAbout(about);
  add(toast);
  return close;
}

function add(toast: Toast): void {
  const former = shown;
  const comesBack =
    former?.untilRead || (former?.isNews && !former.isSeen()) || (toast.untilRead && former?.isMissed());
  if (toast.isNews) {
    for (const other of toasts.filter(({ isNews }) => isNews)) other.close();
    const own = toasts.findLastIndex(({ isNews, untilRead }) => isNews || untilRead);
    toasts.splice(own + 1, 0, toast);
  } else toasts.push(toast);
  refresh();
  if (shown === toast && !comesBack) former?.close(former.isSeen());
}

/** For who knows that the toast on screen is out of date. News stays, and what has to be read, unless it is `about` this. */
export function closeToast(about?: object): void {
  if (!shown?.untilRead && !shown?.isNews) shown?.close();
  closeAbout(about);
}

function closeAbout(about: ToastOptions['about']): void {
  for (const toast of toasts.filter(it => about && it.about === about)) toast.close();
}

/** Takes away what was told to a user who leaves. Returns what shows them again, once they are back, what they could not read. */
export function closeInsideToasts(): () => void {
  const inside = toasts.filter(({ isOutside }) => !isOutside);
  const missed = inside.filter(toast => toast.isMissed());
  for (const toast of inside) {
    toast.remove();
    if (!missed.includes(toast)) for (const tell of toast.readers.splice(0)) tell(false);
  }
  return () => {
    toasts.unshift(...missed);
    refresh();
  };
}

/**
 * Comes when the newest message has been read, or has gone by itself; false when its user has left the app before, or
 * another one has taken its place too soon.
 */
export function whenToastRead(): Promise<boolean> {
  return new Promise(resolve => {
    const newest = toasts.at(-1);
    if (newest) newest.readers.push(resolve);
    else resolve(true);
  });
}
