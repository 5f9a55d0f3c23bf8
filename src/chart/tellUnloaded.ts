import { markup } from '../ui';

/** What a part of a chart shows that could not be loaded: nothing could be taken for "there are none". */
export function tellUnloaded(element: HTMLElement, title: string): void {
  const told = markup`<h2>${title}</h2><p>Unable to load some patient data.</p>`;
  element.replaceChildren(told.toFragment());
}
