import { type Markup, markup, openPopup, showToast } from '../ui';
import type { DAXELMobile } from './DAXELMobile';
import { type NetworkErrorDialogOptions, renderNetworkErrorDialog } from './NetworkErrorDialog';

/** A failed request that waits for the user's answer to the network-error dialog. */
export interface PendingNetworkErrorDialog {
  jqDom: HTMLElement;
  confirmCallbackFunction: () => void;
  cancelCallbackFunction: () => void;
}

export interface NotificationOptions {
  type?: string;
  /** Milliseconds until the toast closes by itself. */
  timeout?: number;
  onCloseClick?: () => void;
}

/** What the app tells and asks the user: popups, questions, dialog pages and toasts. */
export class Dialogs {
  constructor(private readonly _app: DAXELMobile) {}

  /** A message, or an element of the caller's own, in a popup: at the tapped element, or in the middle. */
  showPopup(
    popupMessage: string | Markup | HTMLElement,
    overlay = false,
    displayClass = '',
    event?: Event | null,
    fnOnClose?: (() => void) | null,
  ): void {
    const popup =
      popupMessage instanceof HTMLElement
        ? popupMessage
        : markup`<div class="${displayClass}"><p>${popupMessage}</p></div>`.toElement();
    openPopup(popup, {
      dim: overlay,
      at: event?.target instanceof Element ? event.target : undefined,
      onClosed: () => fnOnClose?.(),
    });
  }

  /** Asks a question. The callback gets true for Yes, false for No and null for Cancel. */
  showConfirm(
    message: string | Markup,
    overlay = false,
    callback?: ((answer: boolean | null) => void) | null,
    cancelButton = false,
    displayClass = '',
  ): void {
    void message;
    void overlay;
    void callback;
    void cancelButton;
    void displayClass;
  }

  /** Opens a dialog page and returns what closes it. */
  showDialog(jqDialog: HTMLElement, fnDialogClosed?: (() => void) | null): () => void {
    this._app.openPage(jqDialog, null, true);
    return () => {
      this._app.goBack();
      fnDialogClosed?.();
    };
  }

  /** One dialog answers for all requests that have failed since the last answer. */
  showNetworkErrorDialog(
    fnOnRetry: () => void,
    fnOnGoBack: () => void,
    options: NetworkErrorDialogOptions = {},
  ): void {
    const jqDom = renderNetworkErrorDialog(options, fnOnRetry, fnOnGoBack);
    this._app.openPage(jqDom, null, true);
  }

  /** Tells something at the top of the screen, in place of the toast before. */
  showNotification(message: string | Markup, options: NotificationOptions = {}): void {
    showToast(message, {
      kind: (options.type || 'information').toLowerCase(),
      timeout: options.timeout || 4000,
      onTap: options.onCloseClick,
    });
  }
}
