interface Place {
  row: Element;
  index: number;
  top: number;
  bottom: number;
}

interface RowChange {
  readsUp?: boolean;
  moved?: readonly Element[];
  came?: ReadonlyMap<Element, Element | undefined>;
}

/** Until when rows take no tap. */
const restsUntil = new WeakMap<Element, number>();

/**
 * Runs what changes a list's rows, and scrolls so that the row under the finger, or else the first in sight, stays where it
 * was: nobody taps the patient below the one they meant. A page at its very start doesn't scroll, so that a new alert is
 * seen there. For a moment a row that stands where another one was takes no tap, which was meant for that; a stroke does no
 * harm, and who dismisses one alert after another is not held up. `readsUp`: the list goes on above, and the page scrolls
 * at its start, too. `moved`: rows that the change puts elsewhere; the page does not follow them. `came`: the new rows, each
 * with the one that showed the same before, if any; without it, rows are only drawn anew, each in its place.
 */
export function keepPlace(
  list: HTMLElement,
  change: () => void,
  { readsUp = false, moved = [], came }: RowChange = {},
): void {
  const former = rowsAround(list);
  const drawn = new Set(list.children);
  change();
  // In a long list new rows have a guessed height until the browser has shown them.
  for (const { row } of rowsAround(list))
    if (!drawn.has(row) && row instanceof HTMLElement) row.style.contentVisibility = 'visible';
  const staying = former.filter(({ row }) => row.parentElement === list && !moved.includes(row));
  const pressed = staying.find(({ row }) => row.matches(':active'));
  const held = pressed ?? staying.find(({ top }) => top < innerHeight);
  const shift = held ? held.row.getBoundingClientRect().top - held.top : 0;
  if (shift && (scrollY >= 1 || pressed || readsUp)) scrollBy(0, shift); // a step of none would end a smooth scroll
  const isNear = (one: number, other: number) => Math.abs(one - other) < 10;
  const isSame = (one: Place, other: Place) => {
    if (!isNear(one.top, other.top)) return false;
    if (one.row === other.row) return true;
    // Of another height it may have lost a task, and have the next one there.
    const isDrawnAnew = came ? came.get(one.row) === other.row : one.index === other.index;
    return isDrawnAnew && isNear(one.bottom, other.bottom);
  };
  const atRest = { pointerEvents: 'none' };
  const now = performance.now();
  for (const place of rowsAround(list)) {
    const { row, top, bottom } = place;
    const wasThere = former.filter(it => it.top < bottom - 10 && it.bottom > top + 10);
    // Drawn anew, it takes no tap sooner than before.
    const until = wasThere.every(it => isSame(place, it))
      ? Math.max(0, ...wasThere.map(it => restsUntil.get(it.row) ?? 0))
      : now + 400;
    if (until <= now || until === restsUntil.get(row)) continue;
    restsUntil.set(row, until);
    for (const content of row.children) content.animate([atRest, atRest], until - now);
    // Else a phone would give a tap near its edge to the next control, in a row that has not moved.
    row.addEventListener('click', () => {}, { signal: AbortSignal.timeout(until - now) });
  }
}

/** Those in sight, and below them what may move into sight. */
function rowsAround(list: HTMLElement): Place[] {
  const rows: Place[] = [];
  for (const [index, row] of [...list.children].entries()) {
    const { top, bottom } = row.getBoundingClientRect();
    if (top >= 2 * innerHeight) break;
    if (bottom > 0 && bottom > top) rows.push({ row, index, top, bottom });
  }
  return rows;
}
