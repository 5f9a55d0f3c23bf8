import { own } from '../../framework';
import { loadMask, pages } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { Latest } from '../requests/Latest';
import { newestCopy } from './pageCopies';

const wishes = new Latest();
/** Ends with them: nobody waits for what is forgotten. */
let covers = new AbortController();

/** When a page turns to another patient: what was tapped for about the one before opens no more. */
export function forgetWish(): void {
  wishes.cancel();
  covers.abort();
  covers = new AbortController();
}

/** From a wish on: whether the user has tapped for nothing else since, nor turned to another page or patient. */
export function noteWish(): () => boolean {
  const isLatest = wishes.start();
  const page = pages.active;
  return () => isLatest() && page !== null && newestCopy(page) === pages.active;
}

/**
 * Covers the page while `find` gets what the next one needs, for which the user has tapped. Answers nothing when the user
 * has not waited, and has tapped for something else or turned to another page or patient since. The phone's back key
 * takes the wish back, and leaves the page as it is.
 */
export async function findForWish<T>(
  owner: { readonly parent: DAXELMobile; readonly signal?: AbortSignal },
  find: () => Promise<T>,
): Promise<T | undefined> {
  const isWanted = noteWish();
  const endLoad = owner.parent.showLoad();
  const takeBack = (press: Event) => {
    if (!isWanted() || !loadMask.isShown) return;
    press.preventDefault();
    press.stopPropagation();
    forgetWish();
  };
  addEventListener('backkey', takeBack, true);
  const end = () => {
    removeEventListener('backkey', takeBack, true);
    endLoad();
  };
  const uncover = own(covers.signal, owner.signal ? own(owner.signal, end) : end);
  const found = await find();
  uncover();
  return isWanted() ? found : undefined;
}
