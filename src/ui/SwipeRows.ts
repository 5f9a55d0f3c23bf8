import './SwipeRows.css';
import { type DragStep, onDrag, onTap } from './gestures';

export type RowSide = 'start' | 'end';

export interface SwipeRowsOptions {
  onOpened?(row: HTMLElement, side: RowSide): void;
  onClosed?(row: HTMLElement): void;
}

/**
 * Rows whose content slides aside for one to five buttons, one row at a time:
 *
 *     <li class="ui-swipe-row">
 *       <div class="ui-swipe-buttons"><button>…</div>      at the start, or none
 *       <div class="ui-swipe-content">… <button data-swipe="end" aria-label="Actions for …"></div>
 *       <div class="ui-swipe-buttons"><button>…</div>      at the end, or none
 *     </li>
 *
 * `[data-swipe]` opens that side for who cannot swipe. One object serves the whole list, also rows to come.
 * A template that keeps the state itself writes `data-open="start"` or `"end"` on the row.
 */
export class SwipeRows {
  readonly #list: HTMLElement;
  readonly #options: SwipeRowsOptions;
  readonly #end = new AbortController();

  constructor(list: HTMLElement, options: SwipeRowsOptions = {}) {
    this.#list = list;
    this.#options = options;
    const { signal } = this.#end;
    list.addEventListener('click', event => this.#closeAtTapBeside(event), { capture: true, signal });
    signal.addEventListener(
      'abort',
      onDrag(list, step => this.#drag(step), { axis: 'x' }),
    );
    signal.addEventListener(
      'abort',
      onTap(list, (_, toggle) => this.#openWith(toggle), { on: '[data-swipe]' }),
    );
  }

  get openRow(): HTMLElement | null {
    return this.#list.querySelector<HTMLElement>('.ui-swipe-row[data-open]');
  }

  open(row: HTMLElement, side: RowSide): void {
    if (this.openRow !== row) this.close();
    this.#settle(row, side, shiftOf(row));
  }

  close(): void {
    const row = this.openRow;
    if (row) this.#settle(row, undefined, shiftOf(row));
  }

  dispose(): void {
    this.#end.abort();
  }

  #openWith(toggle: HTMLElement): void {
    const row = toggle.closest<HTMLElement>('.ui-swipe-row');
    const side = toggle.dataset.swipe === 'start' ? 'start' : 'end';
    if (!row) return;
    this.open(row, side);
    buttonsOf(row, side)?.querySelector('button')?.focus();
  }

  #closeAtTapBeside(event: MouseEvent): void {
    const { openRow } = this;
    if (!openRow || !(event.target instanceof Element) || event.target.closest('.ui-swipe-buttons')) return;
    event.preventDefault();
    event.stopPropagation();
    this.close();
  }

  #drag({ phase, from, x }: DragStep): boolean {
    const row = from.closest<HTMLElement>('.ui-swipe-row');
    if (!row) return false;
    const rest = shiftOf(row);
    const widest = row.dataset.open ? 0 : widthOf(row, x > 0 ? 'start' : 'end');
    const most = rest === 0 ? Math.sign(x) * widest : -rest;
    const shift = most < 0 ? Math.max(Math.min(x, 0), most) : Math.min(Math.max(x, 0), most);
    if (phase === 'start') {
      if (most === 0 || Math.sign(most) !== Math.sign(x)) return false;
      if (this.openRow !== row) this.close();
      row.classList.add('ui-sliding');
    } else if (phase === 'move') {
      for (const part of partsOf(row)) part.style.translate = `${shift}px`;
    } else {
      const isFar = phase === 'end' && Math.abs(shift) > 40;
      const opened = shift > 0 ? 'start' : 'end';
      const before = row.dataset.open as RowSide | undefined;
      this.#settle(row, isFar ? (before ? undefined : opened) : before, rest + shift);
    }
    return true;
  }

  /** Lets the row glide from where it stands to its new rest. */
  #settle(row: HTMLElement, side: RowSide | undefined, from: number): void {
    const before = row.dataset.open;
    if (side) row.dataset.open = side;
    else delete row.dataset.open;
    row.classList.add('ui-sliding');
    const gap = from - shiftOf(row);
    const glides = partsOf(row).map(part => {
      part.style.translate = '';
      return part.animate({ translate: [`${gap}px`, '0px'] }, { duration: 160, easing: 'ease-out' }).finished;
    });
    Promise.allSettled(glides).then(() => row.classList.remove('ui-sliding'));
    if (before === side) return;
    if (side) this.#options.onOpened?.(row, side);
    else this.#options.onClosed?.(row);
  }
}

function partsOf(row: HTMLElement): HTMLElement[] {
  return [...row.querySelectorAll<HTMLElement>(':scope > .ui-swipe-content, :scope > .ui-swipe-buttons')];
}

function buttonsOf(row: HTMLElement, side: RowSide): HTMLElement | null {
  return row.querySelector<HTMLElement>(
    `:scope > .ui-swipe-buttons:${side === 'start' ? 'first' : 'last'}-child`,
  );
}

function widthOf(row: HTMLElement, side: RowSide): number {
  return buttonsOf(row, side)?.offsetWidth ?? 0;
}

/** How far the content stands aside at rest: to the right with the start open, to the left with the end. */
function shiftOf(row: HTMLElement): number {
  const { open } = row.dataset;
  if (open === 'start') return widthOf(row, 'start');
  return open === 'end' ? -widthOf(row, 'end') : 0;
}
