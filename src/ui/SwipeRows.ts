import './SwipeRows.css';
import { type DragStep, onDrag, onTap } from './gestures';

type RowSide = 'start' | 'end';

interface SwipeRowsOptions {
  onOpened?(row: HTMLElement, side: RowSide): void;
  onClosed?(row: HTMLElement): void;
  /** Whether a tap on the row that stands aside does what it does at other times; else it only brings the row back. */
  passesTap?(): boolean;
}

/** So far a finger may drift, and it is a tap: phones see it in the same way. */
const tapDrift = 15;

const lists = new WeakMap<Element, SwipeRows>();

/**
 * Rows that slide aside for one to five buttons, one row at a time:
 *
 *     <li class="ui-swipe-row">
 *       <div class="ui-swipe-buttons"><button>…</div>      at the start, or none
 *       <div class="ui-swipe-content">… <button data-swipe="end" aria-label="Actions for …"></div>
 *       <div class="ui-swipe-buttons"><button>…</div>      at the end, or none
 *     </li>
 *
 * `[data-swipe]` opens that side for who cannot swipe; a button with `aria-haspopup` opens a menu of the same. One object serves the whole list, also rows to come.
 * A template that keeps the state itself writes `data-open="start"` or `"end"` on the row.
 */
export class SwipeRows {
  private readonly _list: HTMLElement;
  private readonly _options: SwipeRowsOptions;
  private readonly _end = new AbortController();

  constructor(list: HTMLElement, options: SwipeRowsOptions = {}) {
    this._list = list;
    this._options = options;
    const { signal } = this._end;
    list.addEventListener('click', event => this._closeAtTapBeside(event), { capture: true, signal });
    list.addEventListener('keydown', event => this._closeWithKey(event), { signal });
    lists.set(list, this);
    signal.addEventListener(
      'abort',
      onDrag(list, step => this._drag(step), { axis: 'x', after: tapDrift }),
    );
    signal.addEventListener(
      'abort',
      onTap(list, (_, toggle) => this._openWith(toggle), { on: '[data-swipe]' }),
    );
  }

  get openRow(): HTMLElement | null {
    return this._list.querySelector<HTMLElement>('.ui-swipe-row[data-open]');
  }

  open(row: HTMLElement, side: RowSide): void {
    if (this.openRow !== row) this.close();
    this._settle(row, side, shiftOf(row));
  }

  close(): void {
    const row = this.openRow;
    if (row) this._settle(row, undefined, shiftOf(row));
  }

  dispose(): void {
    lists.delete(this._list);
    this._end.abort();
  }

  private _openWith(toggle: HTMLElement): void {
    const row = toggle.closest<HTMLElement>('.ui-swipe-row');
    const side = toggle.dataset.swipe === 'start' ? 'start' : 'end';
    if (!row) return;
    this.open(row, side);
    buttonsOf(row, side)?.querySelector('button')?.focus({ preventScroll: true });
  }

  private _closeWithKey(event: KeyboardEvent): void {
    if (event.key !== 'Escape' || !this.openRow) return;
    event.preventDefault();
    this.close();
  }

  private _closeAtTapBeside(event: MouseEvent): void {
    const { openRow } = this;
    if (!openRow || !(event.target instanceof Element) || event.target.closest('.ui-swipe-buttons')) return;
    if (!openRow.contains(event.target) || !this._options.passesTap?.()) {
      event.preventDefault();
      event.stopPropagation();
    }
    this.close();
  }

  /** Told of each step of a finger. */
  protected _drag({ phase, from, x }: DragStep): boolean {
    const row = from.closest<HTMLElement>('.ui-swipe-row');
    if (!row) return false;
    const rest = shiftOf(row);
    const goal = rest ? 0 : x > 0 ? widthOf(row, 'start') : -widthOf(row, 'end');
    if (phase === 'start') {
      if (Math.sign(goal - rest) !== Math.sign(x)) return false;
      if (this.openRow !== row) this.close();
      row.classList.add('ui-sliding');
      return true;
    }
    const at = Math.max(Math.min(rest, goal), Math.min(Math.max(rest, goal), rest + x));
    if (phase === 'move') {
      for (const part of partsOf(row)) part.style.translate = '';
      for (const part of partsOf(row, at || rest)) part.style.translate = `${at - rest}px`;
    } else {
      const isFar = phase === 'end' && Math.abs(at - rest) > 40;
      this._settle(row, sideOf(isFar ? goal : rest), at);
    }
    return true;
  }

  /** Lets the row glide from where it stands to its new rest. */
  private _settle(row: HTMLElement, side: RowSide | undefined, from: number): void {
    const before = row.dataset.open;
    if (!side && document.activeElement?.closest('.ui-swipe-buttons')?.parentElement === row)
      row
        .querySelector<HTMLElement>('[data-swipe], .ui-swipe-content [aria-haspopup]')
        ?.focus({ preventScroll: true });
    if (side) row.dataset.open = side;
    else delete row.dataset.open;
    row.classList.add('ui-sliding');
    for (const part of partsOf(row)) part.style.translate = '';
    const rest = shiftOf(row);
    const duration = matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : 160;
    const glides = partsOf(row, from || rest).map(
      part =>
        part.animate({ translate: [`${from - rest}px`, '0px'] }, { duration, easing: 'ease-out' }).finished,
    );
    Promise.allSettled(glides).then(() => row.classList.remove('ui-sliding'));
    if (before === side) return;
    if (side) this._options.onOpened?.(row, side);
    else this._options.onClosed?.(row);
  }
}

// Heard before the page, which gets the event: an open row lies over all that the page could close.
// One listener for all lists, so that it holds none that is gone.
addEventListener(
  'backkey',
  press => {
    if (!(press.target instanceof Element)) return;
    for (const row of press.target.querySelectorAll('.ui-swipe-row[data-open]')) {
      let list: Element | null = row;
      while (list && !lists.has(list)) list = list.parentElement;
      if (!list) continue;
      press.preventDefault();
      press.stopPropagation();
      lists.get(list)?.close();
    }
  },
  { capture: true },
);

function buttonsOf(row: HTMLElement, side: RowSide): HTMLElement | null {
  const place = side === 'start' ? 'first' : 'last';
  return row.querySelector<HTMLElement>(`:scope > .ui-swipe-buttons:${place}-child`);
}

/** What moves when the row is shifted this way; without a shift, all that can move. */
function partsOf(row: HTMLElement, shift?: number): HTMLElement[] {
  const content = row.querySelector<HTMLElement>(':scope > .ui-swipe-content');
  const start = shift === undefined || shift > 0 ? [buttonsOf(row, 'start'), content] : [];
  const end = shift === undefined || shift < 0 ? [buttonsOf(row, 'end')] : [];
  return [...start, ...end].filter(part => part !== null);
}

function widthOf(row: HTMLElement, side: RowSide): number {
  return buttonsOf(row, side)?.offsetWidth ?? 0;
}

function sideOf(shift: number): RowSide | undefined {
  return shift ? (shift > 0 ? 'start' : 'end') : undefined;
}

/** Where an open row's buttons end: to the right of the start, or to the left of the end. */
function shiftOf(row: HTMLElement): number {
  const { open } = row.dataset;
  if (open === 'start') return widthOf(row, 'start');
  return open === 'end' ? -widthOf(row, 'end') : 0;
}
