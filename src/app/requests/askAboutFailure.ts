import type { DAXELMobile } from '../DAXELMobile';
import { type NetworkErrorDialogOptions, renderNetworkErrorDialog } from '../dialogs/NetworkErrorDialog';

/** Tells of a failure on a page that has to be answered: with one of its two buttons, or by going back. */
export function askAboutFailure(
  app: DAXELMobile,
  options: NetworkErrorDialogOptions,
  answers: Record<'confirm' | 'cancel' | 'back', () => void>,
): void {
  let answer: keyof typeof answers = 'back';
  const dialog = renderNetworkErrorDialog(options, given => {
    answer = given;
    app.closePage(dialog);
  });
  app.openPage(dialog, () => answers[answer](), true);
}
