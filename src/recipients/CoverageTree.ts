import type { DAXELMobile } from '../app/DAXELMobile';
import { membersOf } from '../app/requests/reading';
import { searchable } from '../app/text/searchable';
import { keepPlace, markup, onTap } from '../ui';
import './CoverageTree.css';
import type { CoverageRow } from './coverageRows';
import { type EntityToken, isSameEntity } from './EntityToken';

export type Choose = (entity: EntityToken) => void;

/** Who is chosen, and how that is asked to change: whether it does is their owner's affair. */
export interface Choice {
  readonly selections: readonly EntityToken[];
  select: Choose;
  deselect: Choose;
}

/** Services and teams open to the roles and people behind them. What has a box can be chosen. */
export class CoverageTree {
  readonly element = markup`<ul class="ui-list k7r-dm-coverage-tree"></ul>`.toElement();
  private readonly _rows = new Map<Element, CoverageRow>();

  constructor(
    private readonly _app: DAXELMobile,
    private readonly _choice: Choice,
  ) {
    const { element } = this;
    onTap(element, (_, button) => this._turn(button), { on: '[aria-expanded]' });
    onTap(element, (_, button) => this._tellUnreached(this._rowAt(button)), { on: '.ui-disabled' });
    element.addEventListener('change', ({ target }) => {
      if (target instanceof Element) this._choose(target);
      this.mark();
    });
  }

  show(rows: readonly CoverageRow[]): void {
    this._rows.clear();
    this.element.replaceChildren(...rows.map(row => this._draw(row)));
    this.mark();
  }

  /** Leaves in sight the first rows whose name contains the text. */
  search(text: string): void {
    const isFound = (row?: CoverageRow) => row && searchable(row.name).includes(searchable(text));
    for (const item of this.element.children) item.toggleAttribute('hidden', !isFound(this._rows.get(item)));
  }

  openFirst(): void {
    const button = this.element.querySelector<HTMLElement>('[aria-expanded]');
    if (button) this._turn(button);
  }

  /** The same rows, of which more is known by now: who is reached after all can be chosen, each in their place. */
  update(rows: readonly CoverageRow[]): void {
    const reached = rows.flatMap(below).filter(({ isReached }) => isReached);
    for (const row of [...this._rows.values()].flatMap(row => [row, ...below(row)]))
      row.isReached ||= reached.some(other => isSameEntity(other, row));
    for (const [item, row] of this._rows) {
      const line = item.querySelector(':scope > .ui-disabled');
      const list = item.parentElement;
      if (line && list && row.isReached) keepPlace(list, () => line.replaceWith(lineOf(row).toElement()));
    }
    this.mark();
  }

  /** Ticks what is chosen now. */
  mark(): void {
    for (const [item, row] of this._rows) {
      const box = item.querySelector<HTMLInputElement>(':scope > .ui-row > input');
      if (box) box.checked = this._isChosen(row);
    }
  }

  private _draw(row: CoverageRow): HTMLElement {
    const item = markup`<li>${lineOf(row)}</li>`.toElement();
    this._rows.set(item, row);
    if (row.parent_entity_name === 'TEAM_ROLE' && row.rows.length > 0) item.append(this._drawBelow(row));
    return item;
  }

  private _drawBelow({ rows }: CoverageRow): HTMLElement {
    const list = document.createElement('ul');
    list.append(...rows.map(row => this._draw(row)));
    return list;
  }

  private _turn(button: HTMLElement): void {
    const { _app: app } = this;
    const row = this._rowAt(button);
    const item = button.closest('li');
    if (!row || !item) return;
    if (row.parent_entity_name === 'SERVICE' && this._isChosen(row)) {
      const message = 'You must unselect the service before selecting teams or roles belonging to it.';
      app.showNotification(message, { type: 'warn' });
      return;
    }
    const isOpen = button.ariaExpanded === 'true';
    const { top } = item.getBoundingClientRect();
    if (isOpen) close(item);
    else {
      // Of the first rows one is open at a time.
      if (item.parentElement === this.element) for (const other of this.element.children) close(other);
      if (!item.querySelector('ul')) item.append(this._drawBelow(row));
      item.querySelector('ul')?.removeAttribute('hidden');
      button.ariaExpanded = 'true';
      this.mark();
    }
    scrollBy(0, item.getBoundingClientRect().top - top); // what was tapped stays under the finger
  }

  private _choose(box: Element): void {
    const row = this._rowAt(box);
    if (!row) return;
    if (this._isChosen(row)) {
      this._choice.deselect(tokenOf(row));
      return;
    }
    if (row.parent_entity_name === 'TEAM_ROLE') this._warnOfUnreached(row);
    else {
      // A service or a team stands for the roles and people below it.
      const item = box.closest('li');
      if (item) close(item);
      const covering = below(row).filter(it => ['TEAM_ROLE', 'PROVIDER'].includes(it.parent_entity_name));
      for (const other of covering) if (this._isChosen(other)) this._choice.deselect(tokenOf(other));
      // Chosen all the same. Where nobody is listed below it, nobody knows.
      if (covering.length > 0 && !covering.some(it => it.isReached)) this._tellUnreached(row);
    }
    this._choice.select(tokenOf(row));
  }

  private _tellUnreached(row: CoverageRow | undefined): void {
    if (!row) return;
    const { parent_entity_name, display_name } = row;
    this._app.showNotification(
      parent_entity_name === 'PROVIDER'
        ? `${display_name} does not have mobile messaging enabled.`
        : markup`${isForOthers(row) ? 'For this patient there' : 'There'} are no providers assigned to <b>${display_name}</b> with mobile messaging enabled.`,
      { type: 'error' },
    );
  }

  private _warnOfUnreached({ display_name, rows }: CoverageRow): void {
    const names = rows.filter(({ isReached }) => !isReached).map(({ name }) => name);
    if (names.length === 0) return;
    const list = markup`
      <p>The following providers assigned to <b>${display_name}</b> do not have mobile messaging enabled:</p>
      <ul>${names.map(name => markup`<li>${name}</li>`)}</ul>`;
    this._app.showNotification(
      markup`<p>One or more <b>${display_name}</b> providers do not use DAXEL Mobile and will not receive your message.</p><b>Tap for details.</b>`,
      { type: 'warn', timeout: 7000, onCloseClick: () => this._app.showPopup(list, true) },
    );
  }

  private _rowAt(element: Element): CoverageRow | undefined {
    const item = element.closest('li');
    return item ? this._rows.get(item) : undefined;
  }

  private _isChosen(row: CoverageRow): boolean {
    return this._choice.selections.some(selected => isSameEntity(selected, row));
  }
}

function lineOf(row: CoverageRow) {
  const { name, parent_entity_name, canChoose, isReached, rows } = row;
  const opens = rows.length > 0 && ['SERVICE', 'TEAM'].includes(parent_entity_name);
  if (opens)
    return markup`
      <div class="ui-row">
        ${canChoose && markup`<input type="checkbox" aria-label="${name}">`}
        <button type="button" aria-expanded="false">${name}<ui-icon name="down"></ui-icon></button>
      </div>`;
  if (!canChoose) return markup`<p class="ui-row">${name}</p>`;
  if (isReached) return markup`<label class="ui-row"><input type="checkbox"><span>${name}</span></label>`;
  return markup`<button type="button" class="ui-row ui-disabled"><span>${name}<br><small>${whyUnreached(row)}</small></span></button>`;
}

function whyUnreached(row: CoverageRow): string {
  if (isForOthers(row)) return 'Reaches nobody for this patient';
  const isVacant = row.parent_entity_name === 'TEAM_ROLE' && row.rows.length === 0;
  return isVacant ? 'No colleague covers it' : 'No mobile messaging';
}

/** Colleagues with messaging hold this role, but not for the patient whom the message is about. */
function isForOthers({ isReached, rows }: CoverageRow): boolean {
  return !isReached && rows.some(holder => holder.isReached);
}

function close(item: Element): void {
  const button = item.querySelector(':scope > .ui-row > [aria-expanded]');
  if (button) button.ariaExpanded = 'false';
  if (button) item.querySelector('ul')?.setAttribute('hidden', '');
}

function below({ rows }: CoverageRow): CoverageRow[] {
  return rows.flatMap(row => [row, ...below(row)]);
}

function tokenOf(row: CoverageRow): EntityToken {
  return membersOf(row, ['parent_entity_name', 'parent_entity_id', 'display_name']);
}
