const growing = 'textarea[data-growing]';

/** All are measured at once, on copies: an area that is shorter for a moment would scroll the page. */
function fitAll(areas: HTMLTextAreaElement[]): void {
  const shown = areas.filter(area => area.clientWidth > 0);
  const sizes = shown.map(area => ({
    width: area.offsetWidth,
    border: area.offsetHeight - area.clientHeight,
  }));
  const copies = shown.map((area, index) => {
    const copy = area.cloneNode() as HTMLTextAreaElement;
    copy.value = area.value || area.placeholder;
    copy.style.cssText = `position: absolute; visibility: hidden; width: ${sizes[index]?.width}px; height: 0; min-height: 0`;
    area.after(copy);
    return copy;
  });
  const heights = copies.map(({ scrollHeight }, index) => scrollHeight + (sizes[index]?.border ?? 0));
  for (const copy of copies) copy.remove();
  for (const [index, area] of shown.entries()) area.style.height = `${heights[index]}px`;
}

/** For browsers that don't know `field-sizing`: areas as high as their text. Fitting is no edit: it raises no event. */
export function growAreas(): () => void {
  const known = new WeakSet<Element>();
  const toFit = new Set<HTMLTextAreaElement>();
  // What changes its size while sizes are told makes an error of the page.
  const sizes = new ResizeObserver(entries => {
    if (toFit.size === 0)
      requestAnimationFrame(() => {
        fitAll([...toFit]);
        toFit.clear();
      });
    for (const { target } of entries) toFit.add(target as HTMLTextAreaElement);
  });
  const find = () => {
    const found = [...document.querySelectorAll<HTMLTextAreaElement>(growing)].filter(
      area => !known.has(area),
    );
    for (const area of found) {
      known.add(area);
      sizes.observe(area);
    }
    if (found.length > 0) fitAll(found);
  };
  const pages = new MutationObserver(find);
  pages.observe(document, { childList: true, subtree: true });
  find();
  const onInput = ({ target }: Event) => {
    if (target instanceof HTMLTextAreaElement && target.matches(growing)) fitAll([target]);
  };
  addEventListener('input', onInput, { capture: true });
  return () => {
    pages.disconnect();
    sizes.disconnect();
    removeEventListener('input', onInput, { capture: true });
  };
}
