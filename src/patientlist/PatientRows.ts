import type { DAXELMobile } from '../app/DAXELMobile';
import { openHandoff } from '../handoff/openHandoff';
import { type PatientRowRecord, rowKey } from '../patients/records';
import { keepPlace, markup, onSwipe, onTap, SwipeRows } from '../ui';
import { DMPatientListItem, type RowSurroundings } from './DMPatientListItem';
import type { PatientSelection } from './PatientSelection';
import type { PatientTasks } from './PatientTasks';
import { openAddTask, openDischargePlan } from './rowDialogs';
import { openRowMenu } from './rowMenu';

const selectionBox = '.k7r-jq-dm-pt-list-cell-select-checkbox';
const menuButton = '.k7r-dm-patient-list-item-open-menu';

/** Where the rows stand, and who carries out what is done to them. */
export interface RowsOwner extends RowSurroundings {
  readonly parent: DAXELMobile;
  readonly signal: AbortSignal;
  readonly tasks: Pick<PatientTasks, 'areSaved' | 'tick'>;
  readonly selection: Pick<PatientSelection, 'isOpen' | 'open' | 'close' | 'count' | 'askToRemove'>;
  registerChild(rows: { comp: DMPatientListItem }[], listSlot: string): void;
}

/**
 * The rows of the Day and Night views and what is done to them. A row lives as long as its patient is listed and looks
 * the same: a search, another order or another load moves rows and draws none. One set of listeners serves them all.
 */
export class PatientRows {
  readonly element = document.createElement('ul');
  /** In the order on screen. */
  shown: DMPatientListItem[] = [];
  private readonly _rows = new Map<PatientRowRecord, DMPatientListItem>();
  /** Their patients have left the list or look different: they stay on screen until the next ones come. */
  private readonly _outdated = new Set<DMPatientListItem>();
  private _day = '';
  private readonly _slides: SwipeRows;
  private readonly _buttons = markup`
    <div class="ui-swipe-buttons k7r-dm-patient-list-item-action-menu-right">
      <button type="button" data-action="discharge-plan"><ui-icon name="calendar"></ui-icon>DC Plan</button>
      <button type="button" data-action="add-task"><ui-icon name="plus"></ui-icon>Add Task</button>
      <button type="button" data-action="more"><ui-icon name="more"></ui-icon>More</button>
    </div>`.toElement();

  constructor(private readonly _owner: RowsOwner) {
    const { element } = this;
    element.className = 'ui-list ui-long k7r-jq-dm-patient-list-table-body';
    // One set of buttons serves all rows: it waits in the one that is touched.
    for (const touch of ['pointerdown', 'click'])
      element.addEventListener(touch, ({ target }) => this._lendButtons(target), { capture: true });
    this._slides = new SwipeRows(element);
    _owner.signal.addEventListener('abort', () => this._slides.dispose());
    this._onTap('.k7r-jq-dm-patient-list-item-patient-info', row => this._openHandoff(row));
    this._onTap('.k7r-jq-dm-patient-list-item-show-tasks-button', row => row.toggleTasks());
    this._onTap('[data-action]', (row, button) => this._act(row, button));
    element.addEventListener('change', event => this._changed(event));
    onSwipe(element, direction => this._swiped(direction));
  }

  /** Rows say "today" and "tomorrow": whether they were drawn on another day. */
  get isOfAnotherDay(): boolean {
    return this.shown.length > 0 && this._day !== new Date().toDateString();
  }

  /** Puts these records on screen, in this order. */
  show(records: readonly PatientRowRecord[]): void {
    if (this.isOfAnotherDay) this._forget();
    this._day = new Date().toDateString();
    const fresh = records
      .filter(record => !this._rows.has(record))
      .map(record => ({ comp: new DMPatientListItem(this._owner.parent, record, this._owner) }));
    // The list's template has no such tag: the framework would draw every row again.
    this._owner.registerChild(fresh, 'patient-list-item');
    for (const { comp } of fresh) {
      comp.render();
      this._rows.set(comp.ptData, comp);
    }
    // A row that leaves comes back unselected, and its box with it.
    const staying = new Set(records);
    for (const row of this.shown) row.select(row.ptData.selected === true && staying.has(row.ptData));
    this.shown = records.flatMap(record => this._rows.get(record) ?? []);
    arrange(
      this.element,
      this.shown.map(row => row.jqDom),
    );
    this._endOutdated();
  }

  refresh(isChanged: (record: PatientRowRecord) => boolean): void {
    for (const [record, row] of this._rows) if (isChanged(record)) row.refresh();
  }

  /** Takes over newly loaded records, which `show` then brings on screen. */
  renew(records: readonly PatientRowRecord[]): void {
    const former = new Map([...this._rows].map(([record, row]) => [rowKey(record), row]));
    this._rows.clear();
    for (const record of records) {
      const key = rowKey(record);
      const row = former.get(key);
      if (!row?.takes(record)) continue;
      this._rows.set(record, row);
      former.delete(key);
    }
    for (const row of former.values()) this._outdated.add(row);
  }

  clear(): void {
    this._forget();
    this._endOutdated();
    this.shown = [];
  }

  /** Brings out the selection boxes of all rows, or puts them away. */
  offerSelection(isOffered: boolean): void {
    this._slides.close();
    const focused = document.activeElement;
    this.element.classList.toggle('k7r-dm-patient-list-selecting', isOffered);
    // In each row a box stands for the button, or the button for the box.
    if (focused?.matches(`${selectionBox}, ${menuButton}`))
      this._rowAt(focused)
        ?.jqDom.querySelector<HTMLElement>(isOffered ? selectionBox : menuButton)
        ?.focus({ preventScroll: true });
  }

  private _forget(): void {
    for (const row of this._rows.values()) this._outdated.add(row);
    this._rows.clear();
  }

  private _endOutdated(): void {
    for (const row of this._outdated) row.destroy();
    this._outdated.clear();
  }

  private _onTap(selector: string, act: (row: DMPatientListItem, target: HTMLElement) => void): void {
    onTap(
      this.element,
      (_, target) => {
        const row = this._rowAt(target);
        if (row) act(row, target);
      },
      { on: selector },
    );
  }

  private _lendButtons(target: EventTarget | null): void {
    const row = target instanceof Element && !this._slides.openRow && this._rowAt(target);
    if (!row) return;
    row.jqDom.append(this._buttons);
    for (const button of this._buttons.children) button.ariaLabel = `${button.textContent}, ${row.whose}`;
  }

  private _rowAt(element: Element): DMPatientListItem | undefined {
    return this.shown.find(row => row.jqDom.contains(element));
  }

  private _openHandoff({ ptData }: DMPatientListItem): void {
    const { parent, selection, tasks } = this._owner;
    if (!selection.isOpen) openHandoff(parent, ptData, () => tasks.areSaved());
  }

  private _act({ ptData }: DMPatientListItem, button: HTMLElement): void {
    const { parent } = this._owner;
    const close = () => this._slides.close();
    switch (button.dataset.action) {
      case 'discharge-plan':
        close();
        openDischargePlan(parent, ptData);
        break;
      case 'add-task':
        close();
        openAddTask(parent, ptData);
        break;
      case 'more':
        openRowMenu(this._owner, ptData, close);
    }
  }

  private _changed({ target }: Event): void {
    if (!(target instanceof HTMLInputElement)) return;
    const row = this._rowAt(target);
    if (!row) return;
    if (target.dataset.taskId) {
      this._owner.tasks.tick(row.ptData, Number(target.dataset.taskId), target.checked);
    } else {
      row.ptData.selected = target.checked;
      this._owner.selection.count();
    }
  }

  private _swiped(direction: 'left' | 'right'): void {
    const { selection } = this._owner;
    if (selection.isOpen) selection.close();
    else if (this._slides.openRow) this._slides.close();
    else if (direction === 'right') selection.open();
  }
}

/** Touches only what comes, goes or moves: a finger and the focus in other rows stay there. */
function arrange(list: HTMLElement, rows: readonly HTMLElement[]): void {
  const { children } = list;
  if (children.length === rows.length && rows.every((row, index) => row === children[index])) return;
  const wanted = new Set<Element>(rows);
  const staying = [...children].filter(row => wanted.has(row));
  const former = new Set(staying);
  const isInOrder = rows.filter(row => former.has(row)).every((row, index) => row === staying[index]);
  const change = () => {
    for (const child of [...children]) if (!wanted.has(child)) child.remove();
    let place = list.firstElementChild;
    for (const row of rows) {
      if (row === place) place = row.nextElementSibling;
      else list.insertBefore(row, place);
    }
  };
  // In another order the page would follow one patient to wherever they stand now.
  if (isInOrder) keepPlace(list, change);
  else change();
}
