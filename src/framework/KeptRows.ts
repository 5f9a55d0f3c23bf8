import { keepPlace, onTap } from '../ui';
import type { AnyComponent } from './ComponentBase';

interface RowKind<Item, Row> {
  make(item: Item): Row;
  /** Names an item, also in a record that was loaded later. */
  keyOf(item: Item): string;
  /** Puts a newly loaded record in the place of the row's own, unless the row would look different with it. */
  takes(row: Row, item: Item): boolean;
  /** The older items come above the others. */
  readsUp?: boolean;
}

/**
 * The rows of a list that changes while it is read. A row lives as long as its item is listed and looks the same: others
 * come, go and move around it without a touch to it, the finger on it or the focus in it. Listeners stand on `element`.
 */
export class KeptRows<Item extends object, Row extends AnyComponent> {
  readonly element = document.createElement('ul');
  /** In the order on screen. */
  shown: readonly Row[] = [];
  private readonly _rows = new Map<Item, Row>();
  /** By key. Their items have left the list or look different: they stay on screen until the next ones come. */
  private readonly _outdated = new Map<string, Row>();

  /** The rows end with the owner. */
  constructor(
    private readonly _owner: Pick<AnyComponent, 'registerChild'>,
    private readonly _kind: RowKind<Item, Row>,
  ) {}

  /** Puts these items on screen, in this order. */
  show(items: readonly Item[]): void {
    const fresh = items.filter(item => !this._rows.has(item));
    const rows = fresh.map(item => ({ comp: this._kind.make(item) }));
    // No template has such a tag: the framework would draw every row again.
    this._owner.registerChild(rows, 'kept-rows');
    const came = new Map<Element, Element | undefined>();
    for (const [index, { comp }] of rows.entries()) {
      comp.render();
      const item = fresh[index];
      if (!item) continue;
      this._rows.set(item, comp);
      came.set(comp.jqDom, this._outdated.get(this._kind.keyOf(item))?.jqDom);
    }
    this.shown = items.flatMap(item => this._rows.get(item) ?? []);
    arrange(
      this.element,
      this.shown.map(row => row.jqDom),
      { ...this._kind, came },
    );
    this._endOutdated();
  }

  /** Takes over newly loaded records, which `show` then brings on screen. */
  renew(items: readonly Item[]): void {
    const former = new Map([...this._rows].map(([item, row]) => [this._kind.keyOf(item), row]));
    this._rows.clear();
    for (const item of items) {
      const key = this._kind.keyOf(item);
      const row = former.get(key);
      if (!row || !this._kind.takes(row, item)) continue;
      this._rows.set(item, row);
      former.delete(key);
    }
    for (const [key, row] of former) this._outdated.set(key, row);
  }

  /** The next `show` draws all rows anew. */
  forget(): void {
    this.renew([]);
  }

  clear(): void {
    this.forget();
    this._endOutdated();
    this.shown = [];
  }

  /** The rows of the items that a function chooses, on screen or not. */
  of(isMeant: (item: Item) => boolean): Row[] {
    return [...this._rows].flatMap(([item, row]) => (isMeant(item) ? [row] : []));
  }

  at(target: EventTarget | null): Row | undefined {
    return this.shown.find(row => target instanceof Node && row.jqDom.contains(target));
  }

  onTap(selector: string, act: (row: Row, target: HTMLElement) => void): void {
    onTap(
      this.element,
      (_, target) => {
        const row = this.at(target);
        if (row) act(row, target);
      },
      { on: selector },
    );
  }

  private _endOutdated(): void {
    for (const row of this._outdated.values()) row.destroy();
    this._outdated.clear();
  }
}

/** Touches only what comes, goes or moves: a finger and the focus in other rows stay there. */
function arrange(
  list: HTMLElement,
  rows: readonly HTMLElement[],
  kind: Parameters<typeof keepPlace>[2],
): void {
  const { children } = list;
  if (children.length === rows.length && rows.every((row, index) => row === children[index])) return;
  const wanted = new Set<Element>(rows);
  const staying = [...children].filter(row => wanted.has(row));
  const former = new Set(staying);
  const moved = movedUp(
    rows.filter(row => former.has(row)),
    staying,
  );
  const change = () => {
    for (const child of [...children]) if (!wanted.has(child)) child.remove();
    let place = list.firstElementChild;
    for (const row of rows) {
      if (row === place) place = row.nextElementSibling;
      else list.insertBefore(row, place);
    }
  };
  // Where few have passed the others, these are read on. In another order there is no place to keep.
  if (moved.length <= staying.length / 2) keepPlace(list, change, { ...kind, moved });
  else change();
}

/** Those that have passed a row that was above them. */
function movedUp(rows: readonly HTMLElement[], former: readonly Element[]): HTMLElement[] {
  const places = new Map(former.map((row, index) => [row, index]));
  let next = former.length;
  return rows.toReversed().filter(row => {
    const place = places.get(row) ?? 0;
    if (place > next) return true;
    next = place;
    return false;
  });
}
