import { isOnScreen } from '../app/pages/pageCopies';
import type { ComponentBase } from '../framework';
import { type Markup, markup } from '../ui';

/** Why a save has stopped: others have changed the same text. Its message is the title of the field. */
export class ChangedElsewhere extends Error {
  constructor(
    title: string,
    /** False where all that the user has changed is gone: there is nothing to save again, or to discard. */
    readonly leavesEdits: boolean,
  ) {
    super(title);
  }
}

let toldAt = Number.NEGATIVE_INFINITY;

/** Whether a tap on "Save Changes" was on its way before its user could read what others have written. */
export function isTooSoon(): boolean {
  return performance.now() - toldAt < 1500;
}

/** Who is on another page when it comes, such as a notification's, reads whose it was, and until they have read it. */
export function tellNotSaved(page: ComponentBase<object>, reasons: readonly unknown[], name = ''): void {
  const { parent, jqDom, signal } = page;
  const isElsewhere = signal.aborted || !isOnScreen(jqDom);
  const whose = isElsewhere && name && markup`<p><b>${name}</b></p>`;
  // What is lost no other save brings back, and that may be of another patient's chart.
  const isLost = reasons.some(it => it instanceof ChangedElsewhere && !it.leavesEdits);
  parent.showNotification(markup`${whose}${notSaved(reasons, signal.aborted)}`, {
    type: 'error',
    about: isLost ? undefined : page,
    untilRead: isElsewhere,
  });
}

/** What the user reads when `reasons` have kept something from being saved; of a page that has been left, only that. */
export function notSaved(reasons: readonly unknown[], isLeft = false): Markup {
  const stopped = reasons.filter(it => it instanceof ChangedElsewhere);
  const titles = stopped.map(({ message }) => message);
  if (isLeft || titles.length === 0)
    return markup`<p>An error occurred. Your changes may not have been saved.</p>`;
  toldAt = performance.now();
  // A discard would take these, too.
  const others =
    titles.length < reasons.length && markup`<p>Other changes may not have been saved, either.</p>`;
  const advice = stopped.some(({ leavesEdits }) => leavesEdits)
    ? 'Save again to keep what you have written, or discard it.'
    : 'Your own change could not be saved.';
  return markup`<p><b>${titles.join(', ')}</b></p><p>Somebody else has changed this meanwhile. ${advice}</p>${others}`;
}
