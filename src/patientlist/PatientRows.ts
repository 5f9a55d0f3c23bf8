import type { DAXELMobile } from '../app/DAXELMobile';
import { type AnyComponent, KeptRows } from '../framework';
import { openHandoff } from '../handoff/openHandoff';
import { type PatientRowRecord, rowKey } from '../records/records';
import type { RowOptions } from '../records/rowDisplay';
import { keepPlace, markup, onSwipe, SwipeRows } from '../ui';
import { DMPatientListItem } from './DMPatientListItem';
import type { ListedPatients } from './ListedPatients';
import type { PatientSelection } from './PatientSelection';
import type { PatientTasks } from './PatientTasks';
import { openAddTask, openDischargePlan } from './rowDialogs';
import { openRowMenu } from './rowMenu';

const selectionBox = '.k7r-jq-dm-pt-list-cell-select-checkbox';
const menuButton = '.k7r-dm-patient-list-item-open-menu';

/** What the rows show, and who carries out what is done to them. */
export interface RowsSurroundings {
  readonly patients: Pick<ListedPatients, 'teamLabel' | 'providers'>;
  readonly tasks: Pick<PatientTasks, 'areSaved' | 'isTicked' | 'tick'>;
  readonly selection: Pick<PatientSelection, 'isOpen' | 'open' | 'close' | 'count' | 'askToRemove'>;
  /** What the user's options let them show in this view. */
  options(): RowOptions;
}

/** The rows of the Day and Night views and what is done to them. */
export class PatientRows {
  private readonly _list: KeptRows<PatientRowRecord, DMPatientListItem>;
  private _day = '';
  private readonly _slides: SwipeRows;
  private readonly _buttons = markup`
    <div class="ui-swipe-buttons k7r-dm-patient-list-item-action-menu-right">
      <button type="button" data-action="discharge-plan"><ui-icon name="calendar"></ui-icon>DC Plan</button>
      <button type="button" data-action="add-task"><ui-icon name="plus"></ui-icon>Add Task</button>
      <button type="button" data-action="more"><ui-icon name="more"></ui-icon>More</button>
    </div>`.toElement();

  /** They end with the list. */
  constructor(
    private readonly _app: DAXELMobile,
    list: Pick<AnyComponent, 'own' | 'registerChild'>,
    private readonly _surroundings: RowsSurroundings,
  ) {
    this._list = new KeptRows<PatientRowRecord, DMPatientListItem>(list, {
      make: record => new DMPatientListItem(_app, record, _surroundings),
      keyOf: rowKey,
      takes: (row, record) => row.takes(record),
    });
    const { element } = this;
    element.className = 'ui-list ui-long k7r-jq-dm-patient-list-table-body';
    // One set of buttons serves all rows: it waits in the one that is touched.
    for (const touch of ['pointerdown', 'click'])
      element.addEventListener(touch, ({ target }) => this._lendButtons(target), { capture: true });
    this._slides = new SwipeRows(element);
    list.own(() => this._slides.dispose());
    this._list.onTap('.k7r-jq-dm-patient-list-item-patient-info', row => this._openHandoff(row));
    this._list.onTap('.k7r-jq-dm-patient-list-item-show-tasks-button', row => row.toggleTasks());
    this._list.onTap('[data-action]', (row, button) => this._act(row, button));
    element.addEventListener('change', event => this._changed(event));
    onSwipe(element, direction => this._swiped(direction));
  }

  get element(): HTMLElement {
    return this._list.element;
  }

  /** In the order on screen. */
  get shown(): readonly DMPatientListItem[] {
    return this._list.shown;
  }

  /** Rows say "today" and "tomorrow": whether they were drawn on another day. */
  get isOfAnotherDay(): boolean {
    return this.shown.length > 0 && this._day !== new Date().toDateString();
  }

  /** Puts these records on screen, in this order. */
  show(records: readonly PatientRowRecord[]): void {
    if (this.isOfAnotherDay) this._list.forget();
    this._day = new Date().toDateString();
    // A row that leaves comes back unselected, and its box with it.
    const staying = new Set(records);
    for (const row of this.shown) row.select(row.ptData.selected === true && staying.has(row.ptData));
    this._list.show(records);
  }

  /** Where all rows are drawn anew, and of other heights: the first patient in sight stays there. */
  keepPatient(draw: () => void): void {
    const boxOf = ({ jqDom }: DMPatientListItem) => jqDom.getBoundingClientRect();
    const header = this.element.closest('.ui-page')?.querySelector('.ui-header');
    const start = header?.getBoundingClientRect().bottom ?? 0;
    // One with many tasks may fill the screen.
    const first =
      scrollY > 0 &&
      this.shown.find(row => boxOf(row).top > start - 1 || boxOf(row).bottom > innerHeight / 2);
    if (!first) {
      draw();
      return;
    }
    const top = Math.max(boxOf(first).top, start);
    draw();
    const place = this.shown.findIndex(({ ptData }) => ptData === first.ptData);
    // In a long list new rows have a guessed height. Those that come into sight, fewer than 30, would move the others.
    for (const { jqDom } of this.shown.slice(Math.max(0, place - 30), place + 30))
      jqDom.style.contentVisibility = 'visible';
    const drawn = this.shown[place];
    if (drawn) scrollBy(0, boxOf(drawn).top - top);
  }

  /** A row that grows, such as by a new task, moves those below it. */
  refresh(isChanged: (record: PatientRowRecord) => boolean): void {
    for (const row of this._list.of(isChanged)) row.redraw();
    keepPlace(this.element, () => this.flush());
  }

  flush(): void {
    for (const row of this.shown) row.flush();
  }

  /** Takes over newly loaded records, which `show` then brings on screen. */
  renew(records: readonly PatientRowRecord[]): void {
    this._list.renew(records);
  }

  clear(): void {
    this._list.clear();
  }

  /** Brings out the selection boxes of all rows, or puts them away. */
  offerSelection(isOffered: boolean): void {
    this._slides.close();
    const focused = document.activeElement;
    this.element.classList.toggle('k7r-dm-patient-list-selecting', isOffered);
    // In each row a box stands for the button, or the button for the box.
    if (focused?.matches(`${selectionBox}, ${menuButton}`))
      this._list
        .at(focused)
        ?.jqDom.querySelector<HTMLElement>(isOffered ? selectionBox : menuButton)
        ?.focus({ preventScroll: true });
  }

  private _lendButtons(target: EventTarget | null): void {
    const row = !this._slides.openRow && this._list.at(target);
    if (!row) return;
    row.jqDom.append(this._buttons);
    for (const button of this._buttons.children) button.ariaLabel = `${button.textContent}, ${row.whose}`;
  }

  private _openHandoff({ ptData }: DMPatientListItem): void {
    const { selection, tasks } = this._surroundings;
    if (!selection.isOpen) openHandoff(this._app, ptData, () => tasks.areSaved());
  }

  private _act({ ptData }: DMPatientListItem, button: HTMLElement): void {
    const close = () => this._slides.close();
    switch (button.dataset.action) {
      case 'discharge-plan':
        close();
        openDischargePlan(this._app, ptData);
        break;
      case 'add-task':
        close();
        openAddTask(this._app, ptData);
        break;
      case 'more':
        openRowMenu(this._app, this._surroundings, ptData, close);
    }
  }

  private _changed({ target }: Event): void {
    if (!(target instanceof HTMLInputElement)) return;
    const row = this._list.at(target);
    if (!row) return;
    if (target.dataset.taskId) {
      this._surroundings.tasks.tick(row.ptData, Number(target.dataset.taskId), target.checked);
    } else {
      row.ptData.selected = target.checked;
      this._surroundings.selection.count();
    }
  }

  private _swiped(direction: 'left' | 'right'): void {
    const { selection } = this._surroundings;
    if (selection.isOpen) selection.close();
    else if (this._slides.openRow) this._slides.close();
    else if (direction === 'right') selection.open();
  }
}
