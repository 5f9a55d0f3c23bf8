/**
 * For a box that scrolls sideways: a shadow at an edge tells that there is more, and a number that the edge would cut in
 * two is not there until it fits. It ends with the box.
 */
export function tellSideways(box: HTMLElement, content: HTMLElement = box): void {
  content.dataset.sideways = '';
  const follow = () => {
    const hasMore = box.scrollWidth > box.clientWidth + 1;
    const cut = new Set(hasMore ? cutCells(box, content) : []);
    for (const cell of content.querySelectorAll<HTMLElement>('[data-cut]'))
      if (!cut.has(cell) && isOwn(cell, content)) show(cell);
    for (const cell of cut) hide(cell);
    const rest = box.scrollWidth - box.clientWidth - box.scrollLeft;
    const shadows = [hasMore && box.scrollLeft > 1 && shadow(''), hasMore && rest > 1 && shadow('-')];
    box.style.boxShadow = shadows.filter(Boolean).join(', ');
  };
  box.addEventListener('scroll', follow, { passive: true });
  const sizes = new ResizeObserver(follow);
  for (const element of [box, ...content.querySelectorAll('table')]) sizes.observe(element);
}

const shadow = (side: '' | '-') =>
  `inset ${side}1rem 0 0.75rem -0.75rem color-mix(in srgb, currentcolor 60%, transparent)`;

/** It keeps its place, and is still read out. */
function hide(cell: HTMLElement): void {
  cell.dataset.cut = '';
  cell.style.opacity = '0';
}

function show(cell: HTMLElement): void {
  delete cell.dataset.cut;
  cell.style.opacity = '';
}

/** Whole columns: a value without its date would mislead, too. What spans several columns is none. */
function cutCells(box: HTMLElement, content: HTMLElement): HTMLElement[] {
  const cells = [...content.querySelectorAll<HTMLTableCellElement>('td, th')].filter(
    cell => isOwn(cell, content) && !cell.querySelector('table'),
  );
  const [first] = cells;
  const isCovered = first && getComputedStyle(first).position === 'sticky';
  const start = box.getBoundingClientRect().left + (isCovered ? first.offsetWidth : 0);
  const end = box.getBoundingClientRect().left + box.clientWidth;
  const text = document.createRange();
  const cut = cells.filter(cell => {
    text.selectNodeContents(cell);
    const label = cell.querySelector('.ui-unseen'); // as wide as its words, though nobody sees them
    if (label) text.setStartAfter(label);
    const { left, right, width } = text.getBoundingClientRect();
    const isAcross = (edge: number) => left < edge - 1 && right > edge + 1;
    return /\d/.test(cell.textContent) && width <= end - start && (isAcross(start) || isAcross(end));
  });
  const isInColumnOf = (cell: HTMLTableCellElement) => (other: HTMLTableCellElement) =>
    other.cellIndex === cell.cellIndex &&
    other.colSpan === cell.colSpan &&
    other.closest('table') === cell.closest('table');
  return cells.filter(cell => cut.some(isInColumnOf(cell)));
}

/** A box within another one tells of its own cells. */
function isOwn(cell: HTMLElement, content: HTMLElement): boolean {
  return cell.closest('[data-sideways]') === content;
}
