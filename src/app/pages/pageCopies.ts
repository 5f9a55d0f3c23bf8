import { newestView } from '../../framework';
import { pages } from '../../ui';

const successors = new WeakMap<HTMLElement, HTMLElement>();

/** Remembers that `newPage` has taken the place of `oldPage`. */
export function rememberCopy(oldPage: HTMLElement, newPage: HTMLElement): void {
  successors.delete(newPage);
  successors.set(oldPage, newPage);
}

/** The copy that stands for this page now: who kept a page that was drawn afresh still means the page. */
export function newestCopy(page: HTMLElement): HTMLElement {
  let newest = newestView(page);
  for (let next = successors.get(newest); next; next = successors.get(newest)) newest = next;
  if (newest !== page) successors.set(page, newest); // lets go of the copies between them
  return newest;
}

/** Whether the user still sees this page, also when it has been drawn afresh. */
export function isOnScreen(page: HTMLElement | null | undefined): boolean {
  return page ? newestCopy(page) === pages.active : false;
}
