import type { DAXELMobile } from '../app/DAXELMobile';
import { isOnScreen } from '../app/pages/pageCopies';
import { loadMask, pages } from '../ui';

/** Covers the page on screen while something is done. `hasWaited`: its user has neither left it nor gone on there. */
export function waitHere<T>(app: DAXELMobile, work: Promise<T>): Promise<{ result: T; hasWaited: boolean }> {
  const page = pages.active;
  const told = work.then(result => ({ result, hasWaited: isOnScreen(page) && loadMask.isShown }));
  return app.coverWhile(told, page);
}
