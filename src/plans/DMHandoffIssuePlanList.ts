import type { DAXELMobile } from '../app/DAXELMobile';
import { parseRecord } from '../app/requests/reading';
import { blockEnter } from '../chart/blockEnter';
import { EditableComponent, type EditableData, editableFlags } from '../chart/EditableComponent';
import type { PageComponentPlace } from '../chart/PageComponent';
import { textIn } from '../chart/textIn';
import { type InputElement, loadElements, storeElements } from '../fields/dataElements';
import { type ComponentDefaults, type ComponentOptions, copyOf, type Resolve } from '../framework';
import template from './DMHandoffIssuePlanList.html?raw';
import { DMHandoffIssuePlanListItem } from './DMHandoffIssuePlanListItem';
import { blankIssue, type IssueRow, issueUpdates, placesAfterSave, readIssues } from './issueRows';
import '../chart/component.css';
import './DMHandoffIssuePlanList.css';

interface IssuePlanData extends EditableData<IssueRow[]> {
  /** The print flags, then the issue, plan, task and contingency texts. */
  data_element: InputElement[];
  new_issue: { descr: string };
  max_length_description: number;
  /** Flipped to draw the list again. */
  reload_list: boolean;
}

const textTypes = [
  'issue_element_type_id',
  'plan_element_type_id',
  'task_element_type_id',
  'cont_element_type_id',
];

const defaults: ComponentDefaults<DMHandoffIssuePlanList> = {
  tagName: 'dm-handoff-issue-plan-list',
  templates: { k7r_tpl_dm_handoff_issue_plan_list: template },
  initList: [{ method: '_fetchInputData', preventRender: true }],
  uiBindings: { reload_list: true, discard_changes: true, api_error: true },
  data: {
    ...editableFlags,
    pending_change: [],
    data_element: [],
    new_issue: { descr: '' },
    max_length_description: 50,
    reload_list: false,
  },
};

/**
 * The patient's issues, each with a plan, a task and what to do if it comes otherwise. The server finds stored issues
 * by their places, so that nothing is sent until a save has been followed by a load.
 */
export class DMHandoffIssuePlanList extends EditableComponent<IssuePlanData, IssueRow[]> {
  private readonly _options: Record<string, unknown>;

  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffIssuePlanList', defaults, parent, data, options);
    this._options = parseRecord(data.comp_def.comp_options);
    this.init();
  }

  override discard(): void {
    const hadEdits = this._data.unsaved_changes;
    if (hadEdits) this._data.new_issue.descr = '';
    super.discard();
    if (hadEdits) void this._fetchInputData();
  }

  protected override get _entry(): string {
    return this._data.new_issue.descr;
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_issue_plan_list', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    const isShown = (option: string) => !(option in this._options) || !!this._options[option];
    const options = {
      showTask: isShown('issue_plan_show_tasks'),
      showContingency: isShown('issue_plan_show_cont'),
      onEdited: () => this._edited(),
      // A row outlives the drawing that has made it.
      rows: () => [...this.jqDom.querySelectorAll<HTMLElement>('.k7r-dm-issue:not([hidden])')],
      onMoved: (from: number, to: number) => this._move(from, to),
    };
    this.fillSlot<DMHandoffIssuePlanListItem>(element, 'handoff-plan-list', former =>
      this.data.pending_change.map(
        row =>
          former.find(item => item.data === row) ?? new DMHandoffIssuePlanListItem(this.parent, row, options),
      ),
    );
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { api_error, comp_def, new_issue } = this._data;
    return {
      api_error,
      title: comp_def.header_title,
      text: new_issue.descr,
      is_empty: !new_issue.descr,
    };
  }

  _setupEvents(element: HTMLElement): void {
    const area = element.querySelector<HTMLTextAreaElement>('.k7r-dm-issue-new > textarea');
    const button = element.querySelector<HTMLButtonElement>('.k7r-dm-issue-new > button');
    if (!area || !button) return;
    blockEnter(area);
    area.addEventListener('input', () => {
      const text = textIn(area, this._data.max_length_description);
      this._data.new_issue.descr = text;
      button.disabled = !text;
      this._compared();
    });
    button.addEventListener('click', () => this._addAndGoOn());
  }

  async _fetchInputData(resolve?: Resolve): Promise<void> {
    const isLatest = this._loads.start();
    const elements = await this._fetchElements();
    // What has been written meanwhile belongs to the rows on screen.
    if (isLatest() && !this._data.unsaved_changes) {
      const rows = this._read(elements);
      this._show(rows, copyOf(rows));
    }
    resolve?.();
  }

  protected override _send(rows: IssueRow[]): Promise<boolean> {
    const { element_type = '', storage_level = '', element_meaning = '' } = this._data.comp_def.daxel_options;
    const updates = issueUpdates(rows);
    const elements = this._data.data_element.map((element, place) => ({
      object_index: 1,
      element_type_id: Number(this._types[place]),
      element_type: place === 0 ? element_type : 'ISSUEPLANLIST_TEXTBOX',
      storage_level,
      data_meaning: element_meaning,
      data_patient_id: element.data_patient_id,
      values: updates[place] ?? [],
    }));
    return storeElements(this, this._data, elements);
  }

  /** The rows now have other places. What was typed while the save was under way is still to be saved. */
  protected override async _afterSave(): Promise<void> {
    const isLatest = this._loads.start();
    const sent = copyOf(this._stored);
    const elements = await this._fetchElements();
    if (!isLatest()) return;
    const read = this._read(elements);
    const now = this._data.pending_change;
    const places = placesAfterSave(sent);
    const pending = read.map((row, place) => {
      const former = places[place] ?? -1;
      const [before, edited] = [sent[former], now[former]];
      const isEdited = before?.issue === row.issue && JSON.stringify(edited) !== JSON.stringify(before);
      return isEdited && edited ? { ...edited, index: row.index } : { ...row };
    });
    const added = elements ? now.filter((row, place) => sent[place]?.delete_ind && !row.delete_ind) : [];
    this._show(
      [...read, ...added.map(row => ({ ...row, delete_ind: 1 as const }))],
      [...pending, ...copyOf(added)],
    );
  }

  /** The print flags' type, then those of the texts. */
  private get _types(): unknown[] {
    return [this._data.comp_def.daxel_options.element_type_id, ...textTypes.map(it => this._options[it])];
  }

  /** All five, or nothing. */
  private async _fetchElements(): Promise<InputElement[] | undefined> {
    const types = this._types.filter(type => typeof type === 'number' || typeof type === 'string');
    if (types.length < 5 || !types.every(type => Number(type) > 0)) {
      console.error(`The options of "${this._data.comp_def.header_title}" lack its elements`);
      return undefined;
    }
    const reply = await loadElements(this, '_fetchInputData', this._data, types, {
      all_ind: 0,
      holding: 'values',
    });
    return reply?.elements.length === types.length ? reply.elements : undefined;
  }

  /** No row stays when they can't be loaded: old places may mean other issues by now. */
  private _read(elements: InputElement[] | undefined): IssueRow[] {
    this._setFailed(!elements);
    this._data.data_element = elements ?? [];
    return readIssues(this._data.data_element);
  }

  private _show(stored: IssueRow[], pending: IssueRow[]): void {
    this._replace(stored, pending);
    this.data.reload_list = !this._data.reload_list;
  }

  protected override _add(): void {
    const { descr } = this._data.new_issue;
    if (!descr) return;
    this._stored.push({ ...blankIssue, issue: descr, delete_ind: 1 });
    this.data.pending_change.push({ ...blankIssue, issue: descr, delete_ind: 0 });
    this._data.new_issue.descr = '';
    this.data.reload_list = !this._data.reload_list;
    this._edited();
  }

  /** Places among the rows that are shown. */
  private _move(from: number, to: number): void {
    const rows = this._data.pending_change;
    const shown = rows.filter(({ delete_ind }) => !delete_ind);
    const [row] = shown.splice(from, 1);
    if (!row) return;
    shown.splice(to, 0, row);
    this.data.pending_change = [...shown, ...rows.filter(({ delete_ind }) => delete_ind)];
    this.data.reload_list = !this._data.reload_list;
    this._edited();
  }
}
