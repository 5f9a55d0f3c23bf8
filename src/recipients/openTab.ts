import './openTab.css';

/** Shows one of a page's tabs: the buttons of its `nav` stand for the named sections of its `main`, in their order. */
export function openTab(page: HTMLElement, index: number): Element | undefined {
  for (const [place, button] of page.querySelectorAll('nav > button').entries())
    button.ariaCurrent = place === index ? 'page' : null;
  const sections = [...page.querySelectorAll('main > section[aria-label]')];
  for (const [place, section] of sections.entries()) section.toggleAttribute('hidden', place !== index);
  return sections[index];
}
