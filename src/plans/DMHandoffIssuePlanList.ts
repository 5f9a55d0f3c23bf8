import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { parseRecord } from '../app/requests/reading';
import type { EditableData } from '../chart/EditableComponent';
import { EditableRows } from '../chart/EditableRows';
import type { PageComponentPlace } from '../chart/PageComponent';
import type { Rows } from '../chart/rows';
import { type InputElement, loadElements, storeElements } from '../fields/dataElements';
import type { ComponentDefaults, ComponentOptions } from '../framework';
import template from './DMHandoffIssuePlanList.html?raw';
import { DMHandoffIssuePlanListItem } from './DMHandoffIssuePlanListItem';
import { type IssueRow, issueUpdates, newIssue, readIssues } from './issueRows';
import '../chart/component.css';
import './DMHandoffIssuePlanList.css';

/** Loaded are the print flags, then the issue, plan, task and contingency texts. */
interface IssuePlanData extends EditableData<Rows<IssueRow>, InputElement[]> {
  new_issue: { descr: string };
  max_length_description: number;
}

const textTypes = [
  'issue_element_type_id',
  'plan_element_type_id',
  'task_element_type_id',
  'cont_element_type_id',
];

const defaults: ComponentDefaults<DMHandoffIssuePlanList> = {
  templates: { k7r_tpl_dm_handoff_issue_plan_list: template },
  data: {
    pending_change: {},
    new_issue: { descr: '' },
    max_length_description: 50,
  },
};

/**
 * The patient's issues, each with a plan, a task and what to do if it comes otherwise. The server finds stored issues
 * by their places, as they were when the save has looked.
 */
export class DMHandoffIssuePlanList extends EditableRows<IssuePlanData, IssueRow, InputElement[]> {
  protected override readonly _kind = {
    edits: ['issue', 'plan', 'task', 'contingency', 'check'],
    mayBeEmpty: true,
  } as const;
  private readonly _options: Record<string, unknown>;

  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffIssuePlanList', defaults, parent, data, options);
    this._options = parseRecord(data.comp_def.comp_options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate('k7r_tpl_dm_handoff_issue_plan_list', this._buildDataOptionsTpl());
    this.parent._jqmEnhance(element);
    const isShown = (option: string) => !(option in this._options) || !!this._options[option];
    const shared = {
      showTask: isShown('issue_plan_show_tasks'),
      showContingency: isShown('issue_plan_show_cont'),
      // A row outlives the drawing that has made it.
      rows: () => [...this.jqDom.querySelectorAll<HTMLElement>('.k7r-dm-issue')],
      onMoved: (from: number, to: number) => this._move(from, to),
    };
    this.fillSlot<DMHandoffIssuePlanListItem>(element, 'handoff-plan-list', former =>
      this._rowsIn(
        former,
        (row, options) => new DMHandoffIssuePlanListItem(this.parent, row, { ...options, ...shared }),
      ),
    );
    this._setupEvents(element);
    return element;
  }

  _buildDataOptionsTpl() {
    const { comp_def, new_issue } = this._data;
    return {
      title: comp_def.header_title,
      text: new_issue.descr,
      is_empty: !new_issue.descr,
    };
  }

  _setupEvents(element: HTMLElement): void {
    this._followEntry(
      part(element, '.k7r-dm-issue-new', Element),
      this._data.max_length_description,
      text => {
        this._data.new_issue.descr = text;
      },
    );
  }

  protected override _send(rows: Rows<IssueRow>): Promise<boolean> {
    const { element_type = '', storage_level = '', element_meaning = '' } = this._data.comp_def.daxel_options;
    const { data_element: stored = [] } = this._data;
    const places = (stored[0]?.values ?? []).map(({ sequence }) => sequence - 1);
    const updates = issueUpdates(this._stored, rows, places);
    const elements = stored.map((element, place) => ({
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

  protected override _sent(): void {
    void this._fetchValue();
  }

  /** The print flags' type, then those of the texts. */
  private get _types(): unknown[] {
    return [this._data.comp_def.daxel_options.element_type_id, ...textTypes.map(it => this._options[it])];
  }

  /** All five, or nothing. */
  protected override async _load(): Promise<InputElement[] | undefined> {
    const types = this._types.filter(type => typeof type === 'number' || typeof type === 'string');
    if (types.length < 5 || !types.every(type => Number(type) > 0)) {
      console.error(`The options of "${this._data.comp_def.header_title}" lack its elements`);
      return undefined;
    }
    const reply = await loadElements(this._asker, '_fetchInputData', this._data, types, {
      all_ind: 0,
      holding: 'values',
    });
    return reply?.elements.length === types.length ? reply.elements : undefined;
  }

  protected override _readRows(elements: InputElement[]): IssueRow[] {
    return readIssues(elements);
  }

  protected override get _entry(): string {
    return this._data.new_issue.descr;
  }

  protected override _newRow(): IssueRow {
    return newIssue(this._entry);
  }

  protected override _clearEntry(): void {
    this._data.new_issue.descr = '';
  }

  private _move(from: number, to: number): void {
    const rows = Object.entries(this._data.pending_change);
    const [row] = rows.splice(from, 1);
    if (!row) return;
    rows.splice(to, 0, row);
    this.data.pending_change = Object.fromEntries(rows);
    this.redraw();
    this._edited();
  }
}
