/** Shows one of a page's tabs: the buttons of its `nav` stand for the named sections of its `main`, in their order. */
export function openTab(page: HTMLElement, index: number): void {
  for (const [place, button] of page.querySelectorAll('nav > button').entries())
    button.ariaCurrent = place === index ? 'page' : null;
  for (const [place, section] of page.querySelectorAll('main > section[aria-label]').entries())
    section.toggleAttribute('hidden', place !== index);
}
