import { own } from '../../framework';
import { pages } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { Latest } from '../requests/Latest';
import { newestCopy } from './pageCopies';

const wishes = new Latest();

/** When a page turns to another patient: what was tapped for about the one before opens no more. */
export function forgetWish(): void {
  wishes.cancel();
}

/**
 * Covers the page while `find` gets what the next one needs, for which the user has tapped. Answers nothing when the user
 * has not waited, and has tapped for something else or turned to another page or patient since.
 */
export async function findForWish<T>(
  owner: { readonly parent: DAXELMobile; readonly signal?: AbortSignal },
  find: () => Promise<T>,
): Promise<T | undefined> {
  const isLatest = wishes.start();
  const page = pages.active;
  const end = owner.parent.showLoad();
  const uncover = owner.signal ? own(owner.signal, end) : end;
  const found = await find();
  uncover();
  return isLatest() && page && newestCopy(page) === pages.active ? found : undefined;
}
