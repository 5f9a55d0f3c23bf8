import type { DAXELMobile } from '../app/DAXELMobile';
import { type AnyComponent, type Change, KeptRows, watch } from '../framework';
import type { InboxRow, RowAction, RowList } from '../inboxitems/InboxRow';
import { type InboxItem, itemKey } from '../inboxitems/items';
import { keepPlace, markup, onLongPress, openMenu, SwipeRows } from '../ui';
import { makeRow } from './makeRow';

/** Where the rows stand, and who hears of what is done to them. */
interface InboxRowsOwner extends Pick<AnyComponent, 'own' | 'registerChild'> {
  readonly parent: DAXELMobile;
  readonly rowList: RowList;
  readonly folder: string;
  /** Something in a row's record is another now. */
  changed(row: InboxRow, changes: readonly Change<InboxItem>[]): void;
  /** Ticks an item or takes its tick away. */
  check(row: InboxRow, isChecked: boolean): void;
  uncheckAll(): void;
  /** Does at once what a signed-in user asks for; somebody else signs in first. */
  whenSignedIn(act: () => void): void;
}

/** What another list's rows differ in. */
interface RowStyle {
  make: typeof makeRow;
  Slides: typeof SwipeRows;
}

/** The rows on screen and what is the same for all of them: taps, holds, the buttons beside a row and its menu. */
export class InboxRows {
  private readonly _list: KeptRows<InboxItem, InboxRow>;
  private readonly _slides: SwipeRows;
  private _day = '';
  private _isQuiet = false;
  /** Not looked for yet whether they are in sight. */
  private _fresh: InboxRow[] = [];
  private readonly _wereSeen = new WeakSet<InboxRow>();
  private readonly _sight = new IntersectionObserver(entries => this._seen(entries), {
    rootMargin: '0px 0px -50px',
  });

  constructor(
    private readonly _owner: InboxRowsOwner,
    { make, Slides }: RowStyle = { make: makeRow, Slides: SwipeRows },
  ) {
    this._list = new KeptRows<InboxItem, InboxRow>(_owner, {
      make: item => this._watched(make(_owner.folder, _owner.parent, item, _owner.rowList)),
      keyOf: itemKey,
      takes: (row, item) => row._data === item,
    });
    const { element } = this;
    element.className = 'ui-list ui-long k7r-dm-inbox-rows';
    for (const touch of ['pointerdown', 'click'])
      element.addEventListener(touch, ({ target }) => this._bringButtons(target), { capture: true });
    this._slides = new Slides(element, {
      onOpened: (li, side) => {
        _owner.uncheckAll();
        if (side === 'start') this._list.at(li)?.prepareChart();
      },
      passesTap: () => _owner.folder !== 'notify',
    });
    _owner.own(() => {
      this._slides.dispose();
      this._sight.disconnect();
    });
    this._list.onTap('[data-action="open"]', row => this._open(row));
    this._list.onTap('[data-action="more"]', row => this._openMenu(row));
    onLongPress(element, (_, target) => this._hold(target), { on: '[data-holding]', after: 800 });
    element.addEventListener('change', ({ target }) => {
      const row = this._list.at(target);
      if (row && target instanceof HTMLInputElement) _owner.check(row, target.checked);
    });
    for (const move of ['touchmove', 'wheel', 'keydown'])
      element.addEventListener(move, () => this._lookAround(), { passive: true });
    this._closeWithScroll();
  }

  get element(): HTMLElement {
    return this._list.element;
  }

  /** In the order on screen. */
  get shown(): readonly InboxRow[] {
    return this._list.shown;
  }

  get isOfAnotherDay(): boolean {
    return this._day !== new Date().toDateString();
  }

  /** Puts these items on screen, in this order; the rows of all others end. */
  show(items: readonly InboxItem[]): void {
    if (this.isOfAnotherDay) this._list.forget();
    this._day = new Date().toDateString();
    const staying = new Set(items);
    if (this.shown.some(({ _data }) => !staying.has(_data))) this._list.renew(items);
    // Drawn after they have moved, they would take taps that were meant for others.
    keepPlace(this.element, () => {
      for (const row of this.shown) row.flush();
    });
    this._list.show(items);
    this._fresh = this.shown.filter(row => row.seen && !this._wereSeen.has(row));
  }

  /** Writes in the rows' records of which the owner is not told: they are what the server says. */
  quietly(write: () => void): void {
    this._isQuiet = true;
    try {
      write();
    } finally {
      this._isQuiet = false;
    }
  }

  /** The row that stands aside, if any. */
  slideBack(): void {
    this._slides.close();
  }

  /** For the items of another folder. */
  clear(): void {
    this.slideBack();
    this._list.clear();
  }

  private _watched(row: InboxRow): InboxRow {
    watch(row.data, changes => this._isQuiet || this._owner.changed(row, changes), row);
    return row;
  }

  /** What stands on a phone that nobody touches has not been seen. */
  private _lookAround(): void {
    for (const row of this._fresh.splice(0)) this._sight.observe(row.jqDom);
  }

  private _seen(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const row = isIntersecting && this._list.at(target);
      if (!row) continue;
      this._sight.unobserve(target);
      this._wereSeen.add(row);
      row.seen?.();
    }
  }

  private _open(row: InboxRow): void {
    if (!row.keepsChecks) this._owner.uncheckAll();
    this._owner.whenSignedIn(() => row.open());
  }

  private _hold(target: HTMLElement): void {
    const row = this._list.at(target);
    if (row?.hold && !this._slides.openRow) this._owner.whenSignedIn(() => row.hold?.());
  }

  /** They stand only in the row that is touched, and in the one that a stroke across it will close. */
  private _bringButtons(target: EventTarget | null): void {
    const row = this._list.at(target);
    const { openRow } = this._slides;
    if (!row || row.jqDom === openRow) return;
    for (const old of this.element.querySelectorAll('.ui-swipe-buttons'))
      if (old.parentElement !== openRow) old.remove();
    const { start, end } = row.actions;
    row.jqDom.prepend(this._buttons(row, start));
    row.jqDom.append(this._buttons(row, end));
  }

  private _buttons(row: InboxRow, actions: readonly RowAction[]): HTMLElement {
    const buttons = markup`<div class="ui-swipe-buttons">${actions.map(
      action =>
        markup`<button type="button" class="${action.isDanger && 'ui-danger'}" aria-label="${action.label}, ${row.whose}">${faceOf(action)}</button>`,
    )}</div>`.toElement();
    this._wire(buttons, actions, () => this._slides.close());
    return buttons;
  }

  private _openMenu(row: InboxRow): void {
    const { start, end } = row.actions;
    const entries = [...start, ...end].map(({ note, act, ...face }) => ({
      ...face,
      note: note !== undefined && markup`<small>${note}</small>`,
      act: () => this._owner.whenSignedIn(act),
    }));
    const patient = this._owner.rowList.patientLine.write(row.patient);
    const head = markup`${patient}${row.title && markup`<span class="k7r-dm-inbox-title">${row.title}</span>`}`;
    openMenu(entries, { label: `Actions for ${row.whose}`, head });
  }

  private _wire(buttons: HTMLElement, actions: readonly RowAction[], close: () => void): void {
    for (const [index, button] of buttons.querySelectorAll('button').entries())
      button.addEventListener('click', () => {
        close();
        this._owner.whenSignedIn(() => actions[index]?.act());
      });
  }

  /** A finger that moves the list closes the open row; rows that come in above it don't. */
  private _closeWithScroll(): void {
    let from = 0;
    const heightOf = ({ touches }: TouchEvent) => touches[0]?.clientY ?? 0;
    const passive = { passive: true };
    const { element } = this;
    element.addEventListener('touchstart', event => (from = heightOf(event)), passive);
    element.addEventListener(
      'touchmove',
      event => Math.abs(heightOf(event) - from) > 20 && this._slides.close(),
      passive,
    );
  }
}

function faceOf({ icon, label, note }: RowAction) {
  return markup`<ui-icon name="${icon}"></ui-icon>${label}${note && markup`<small>${note}</small>`}`;
}
