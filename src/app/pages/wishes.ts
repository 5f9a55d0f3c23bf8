import { own } from '../../framework';
import { pages } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { Latest } from '../requests/Latest';
import { newestCopy } from './pageCopies';

const wishes = new Latest();

/** For who turns to another patient without leaving the page: what was wished for about the one before opens no more. */
export function forgetWish(): void {
  wishes.cancel();
}

/**
 * Covers the page while `find` gets what the page that the user has tapped for needs. Nothing when the user has gone on
 * without waiting, and has turned to another page, patient or wish since.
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
