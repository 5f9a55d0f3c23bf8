import { pages } from './Pages';

/** How the toolkit opens a page of its own: a long select list. */
interface PageOpener {
  /** `onClosed` runs once, when the page is left, whichever way. */
  open(page: HTMLElement, onClosed: () => void): void;
  close(page: HTMLElement): void;
}

const closers = new WeakMap<HTMLElement, () => void>();

let opener: PageOpener = {
  open(page, onClosed) {
    const before = pages.active;
    pages.show(page);
    closers.set(page, () => {
      closers.delete(page);
      if (before) pages.show(before, { transition: 'back' });
      page.remove();
      onClosed();
    });
  },
  close(page) {
    closers.get(page)?.();
  },
};

/** Ties such pages to the application's page history, so that the back key closes them too. */
export function setPageOpener(own: PageOpener): void {
  opener = own;
}

export function pageOpener(): PageOpener {
  return opener;
}
