import { endComponentsIn, newestView } from '../../framework';
import { type Markup, markup, openPopup, pages, showToast, type ToastKind } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { newestCopy } from '../pages/pageCopies';
import { type NetworkErrorDialogOptions, renderNetworkErrorDialog } from './NetworkErrorDialog';

/** A failed request that waits for the user's answer to the network-error dialog. */
export interface PendingNetworkErrorDialog {
  jqDom: HTMLElement;
  confirmCallbackFunction: () => void;
  cancelCallbackFunction: () => void;
}

type NotificationType = ToastKind | 'warn';

interface NotificationOptions {
  type?: NotificationType | Uppercase<NotificationType> | '';
  /** Milliseconds until the toast closes by itself; 4000 when there are none. */
  timeout?: number;
  /** Until the user closes it: for what stands nowhere else, such as words that were not stored. */
  untilRead?: boolean;
  /** Names the deed that it tells of. Once that is done, what was told of its failures goes, also when it waits to be read. */
  about?: string | object;
  /** It belongs to the sign-in: there all others wait until the user is back at work, as they may name a patient. */
  atSignIn?: boolean;
  /** For what nobody has asked for: it is left out while another toast is on screen. */
  givesWay?: boolean;
  /** For news that nobody has asked for, such as a new alert: it waits for what tells of the user's own work. */
  isNews?: boolean;
  /** Runs when the user taps the toast away: with `untilRead` by one of its buttons. */
  onCloseClick?: (tapped?: EventTarget | null) => void;
}

const toastKinds: Partial<Record<string, ToastKind>> = {
  success: 'success',
  warn: 'warning',
  warning: 'warning',
  error: 'error',
};

/** What the app tells and asks the user: popups, questions, dialog pages and toasts. A string is shown as text. */
export class Dialogs {
  constructor(private readonly _app: DAXELMobile) {}

  /**
   * A message, or an element of the caller's own, in a popup: at the tapped element or in the middle. Components
   * in it end when it closes.
   */
  showPopup(
    popupMessage: string | Markup | HTMLElement,
    overlay = false,
    displayClass = '',
    event?: { target: EventTarget | null } | null,
    fnOnClose?: (() => void) | null,
  ): void {
    const popup =
      popupMessage instanceof HTMLElement
        ? newestView(popupMessage)
        : markup`
            <div class="${displayClass}">
              <button type="button" class="ui-icon-button" data-close aria-label="Close">
                <ui-icon name="close"></ui-icon>
              </button>
              <div>${popupMessage}</div>
            </div>`.toElement();
    this._app._jqmEnhance(popup);
    openPopup(popup, {
      at: event?.target instanceof Element ? event.target : undefined,
      dim: overlay,
      onClosed: this._app.session.guard(() => {
        fnOnClose?.();
        endComponentsIn(popup);
      }),
    });
  }

  /**
   * Asks a question. The callback gets true for Yes, false for No and null for Cancel. With the class `ui-erases`, Yes
   * looks like what it does.
   */
  showConfirm(
    message: string | Markup,
    overlay = false,
    callback?: ((answer: boolean | null) => void) | null,
    cancelButton = false,
    displayClass = '',
  ): void {
    const question = markup`
      <div class="${displayClass}" data-over>
        <div>${message}</div>
        <div class="ui-buttons">
          <button type="button" class="ui-button ui-primary"><ui-icon name="check"></ui-icon>Yes</button>
          <button type="button" class="ui-button"><ui-icon name="delete"></ui-icon>No</button>
          ${cancelButton && markup`<button type="button" class="ui-button ui-quiet"><ui-icon name="back"></ui-icon>Cancel</button>`}
        </div>
      </div>`.toElement();
    const popup = openPopup(question, { dim: overlay });
    const answers = [true, false, null];
    for (const [index, button] of question.querySelectorAll('.ui-buttons > button').entries())
      button.addEventListener('click', () => {
        popup.close();
        callback?.(answers[index] ?? null);
      });
  }

  /**
   * Opens a dialog page and returns what closes it, for the dialog's own buttons. `fnDialogClosed` runs when it is
   * closed by these or by its header, not when the user goes back from it.
   */
  showDialog(jqDialog: HTMLElement, fnDialogClosed?: (() => void) | null): () => void {
    let isClosed = false;
    const close = () => {
      if (isClosed) return;
      isClosed = true;
      this._app.closePage(jqDialog);
      fnDialogClosed?.();
    };
    // Not on the header itself: a dialog may be drawn afresh while it is open.
    const shown = new AbortController();
    const { signal } = shown;
    document.addEventListener(
      'click',
      event => {
        const control = event.target instanceof Element && event.target.closest('.ui-header [data-close]');
        if (!control || !newestCopy(jqDialog).contains(control)) return;
        event.preventDefault();
        event.stopPropagation();
        close();
      },
      { capture: true, signal },
    );
    const stop = this._app.session.own(() => shown.abort());
    this._app._jqmEnhance(jqDialog);
    this._app.openPage(jqDialog, stop, true);
    return close;
  }

  /**
   * One dialog answers for all requests that have failed since the last answer. Going back counts as its second
   * button while that is "Go back". Returns whether this dialog is the one on screen.
   */
  showNetworkErrorDialog(
    fnOnRetry: () => void,
    fnOnGoBack: () => void,
    options: NetworkErrorDialogOptions | null = {},
  ): boolean {
    const waiting = this._app.listNetworkErrorDialogs;
    const isAsking = waiting.some(entry => entry.jqDom === pages.active);
    let answer: 'confirm' | 'cancel' = 'cancel';
    const jqDom = renderNetworkErrorDialog(options ?? {}, given => {
      answer = given;
      this._app.closePage(jqDom);
    });
    // Who only goes back must not be logged out by that, and lose what is not saved: such a button is to be tapped.
    if (options?.default_buttons?.cancel_button_label)
      jqDom.addEventListener('backkey', press => press.preventDefault());
    waiting.push({ jqDom, confirmCallbackFunction: fnOnRetry, cancelCallbackFunction: fnOnGoBack });
    if (!isAsking) this._app.openPage(jqDom, () => this._answerFailures(answer), true);
    return !isAsking;
  }

  /** Tells something in a toast, in the place of the one before. */
  showNotification(message: string | Markup, options: NotificationOptions | null = {}): void {
    const { type, timeout, untilRead, about, givesWay, isNews, atSignIn, onCloseClick } = options ?? {};
    showToast(message, {
      kind: toastKinds[type?.toLowerCase() ?? ''] ?? 'information',
      timeout: timeout || 4000,
      untilRead,
      about,
      givesWay,
      isNews,
      isOutside: atSignIn || !this._app.loggedIn,
      onTap: onCloseClick,
    });
  }

  private _answerFailures(answer: 'confirm' | 'cancel'): void {
    // The list is empty before anyone is called: a retry may fail at once and ask again.
    const { session } = this._app;
    for (const failure of this._app.listNetworkErrorDialogs.splice(0)) {
      if (session.ended) return; // an answer was "Log out"
      if (failure.jqDom !== pages.active) failure.jqDom.remove();
      try {
        if (answer === 'confirm') failure.confirmCallbackFunction();
        else failure.cancelCallbackFunction();
      } catch (error) {
        reportError(error);
      }
    }
  }
}
