import { newestCopy } from '../pages/pageCopies';

interface PageComponent {
  whenReady(): Promise<void>;
}

/**
 * Once the component is ready, takes back whatever padding its page gains at the end: iOS adds some when a page is
 * over-scrolled. Nothing but the page holds the observer, so the two go together.
 */
export async function keepBottomPadding(component: PageComponent, firstView: HTMLElement): Promise<void> {
  try {
    await component.whenReady();
  } catch {
    return;
  }
  const page = newestCopy(firstView);
  const padding = () => Number.parseInt(getComputedStyle(page).paddingBottom, 10) || 0;
  const initial = padding();
  const observer = new MutationObserver(() => {
    if (padding() > initial) page.style.paddingBottom = `${initial}px`;
  });
  observer.observe(page, { attributes: true, childList: true, characterData: true });
}
