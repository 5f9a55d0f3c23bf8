import { closeToast } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import type { NetworkErrorDialogOptions } from '../dialogs/NetworkErrorDialog';
import { type Asker, type AskOptions, ask, type Telling } from './ask';
import type { ReplyOf, RequestOf, Resource } from './Resources';
import { wordsOf } from './ServerRefusal';

interface RetryOffer extends NetworkErrorDialogOptions {
  /** Without the answer the app is of no use: who doesn't try again logs out. */
  orLogOut?: boolean;
}

interface Insisting extends AskOptions, Telling {
  dialog?: RetryOffer;
  /** Covers the page while it is tried again: for what no loading view stands for. */
  covers?: boolean;
}

/**
 * `tryAsk` for what a page is of no use without: after each failure a dialog offers another try. Nothing when the user
 * goes back instead, or when another question counts by now.
 */
export async function insist<R extends Resource>(
  asker: Asker,
  method: string,
  resource: R,
  request: RequestOf<R>,
  settings: Insisting = {},
): Promise<ReplyOf<R> | undefined> {
  const { parent, className, signal } = asker;
  const { dialog, covers, action, isLatest, ...options } = settings;
  try {
    return await ask(parent, resource, request, { signal, ...options });
  } catch (failure) {
    if (isLatest?.() === false) return undefined;
    parent.reportFailure(failure, { component: className, method, resource, payload: request, action });
    if (!(await offerRetry(parent, failure, dialog))) return undefined;
    if (action) closeToast(); // it tells of the try before
  }
  const uncover = covers ? parent.showLoad() : undefined;
  // A shorter time is for the first try alone.
  const reply = await insist(asker, method, resource, request, { ...settings, timeout: undefined });
  uncover?.();
  return reply;
}

/** Whether the user wants another try of what has failed. One answer counts for all that has failed together. */
export function offerRetry(
  app: DAXELMobile,
  failure: unknown,
  { orLogOut, ...dialog }: RetryOffer = {},
): Promise<boolean> {
  const words = wordsOf(failure);
  return new Promise(resolve => {
    const isAsked = app.showNetworkErrorDialog(
      () => resolve(true),
      () => {
        // The dialog of another failure may answer for this one. Its second button doesn't say "Log out".
        if (orLogOut && isAsked) app.logOut();
        else resolve(false);
      },
      {
        // Without a network there was no answer whose details could help.
        response_obtained_from_request: ['error', 'timeout'].includes(words) ? '' : words,
        technical_error_description: dialog.error_description, // the advice stays above the details
        ...(orLogOut && { default_buttons: { cancel_button_label: 'Log out' } }),
        ...dialog,
      },
    );
  });
}
