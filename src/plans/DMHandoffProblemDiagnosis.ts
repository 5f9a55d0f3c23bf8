import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { isOn, listOf, numberOf, recordOf, recordReader, textOf } from '../app/requests/reading';
import { EditableComponent, type EditableData, editableFlags } from '../chart/EditableComponent';
import { chartOf, type PageComponentPlace } from '../chart/PageComponent';
import {
  type ComponentDefaults,
  type ComponentOptions,
  opaque,
  type Reject,
  type Resolve,
} from '../framework';
import { _convertAsciiToChar, _convertCharToAscii } from '../records/storedText';
import template from './DMHandoffProblemDiagnosis.html?raw';
import { DMHandoffProblemDiagnosisItem } from './DMHandoffProblemDiagnosisItem';
import type { NotedEdit } from './NotedItem';
import type { ProblemListElement, ProblemListEntry } from './resources';
import '../chart/component.css';

/** `pending_change` has a record for each entry of all lists, in their order. */
interface ProblemsData extends EditableData<NotedEdit[]> {
  data_element: { element: ProblemListElement[] };
}

const readLists = listOf(
  recordReader<ProblemListElement>({
    class: textOf,
    data_patient_id: numberOf,
    element_type_id: numberOf,
    value: textOf,
    list: listOf(
      recordReader<ProblemListEntry>({
        originating_display: textOf,
        display: textOf,
        code_vocab: textOf,
        code_display: textOf,
        notes: textOf,
        dontprint: numberOf,
        parent_entity_id: numberOf,
        parent_entity_name: textOf,
      }),
    ),
  }),
);

const defaults: ComponentDefaults<DMHandoffProblemDiagnosis> = {
  tagName: 'dm-handoff-problems-diagnoses-list',
  templates: { k7r_tpl_dm_handoff_problems_diagnoses_list: template },
  initList: [{ method: '_fetchInputData', preventRender: true }],
  uiBindings: { discard_changes: true },
  data: { ...editableFlags, pending_change: [], data_element: { element: [] } },
};

/** The visit's diagnoses and the patient's problems, each with a note and whether it is printed. A save sends them all. */
export class DMHandoffProblemDiagnosis extends EditableComponent<ProblemsData, NotedEdit[]> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffProblemDiagnosis', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const element = this.renderTemplate(
      'k7r_tpl_dm_handoff_problems_diagnoses_list',
      this.buildDataOptionsTpl(),
    );
    const fill = (slot: string, isProblem: boolean) =>
      this.fillSlot<DMHandoffProblemDiagnosisItem>(element, slot, () =>
        this._entries.flatMap(({ list, entry }, index) => {
          const edit = this.data.pending_change[index];
          return isProblemList(list) === isProblem && edit ? [this._item(list, entry, edit)] : [];
        }),
      );
    fill('list-item-diagnosis', false);
    fill('list-item-problem', true);
    return element;
  }

  buildDataOptionsTpl() {
    const filled = this._data.data_element.element.filter(({ list }) => list.length > 0);
    return {
      has_diagnoses: filled.some(list => !isProblemList(list)),
      has_problems: filled.some(isProblemList),
      warns: isOn(this.parent.config.const_diag_warn_not_documented),
    };
  }

  async _fetchInputData(resolve: Resolve, reject: Reject): Promise<void> {
    const reply = await tryAsk(this, '_fetchInputData', '/pt_data/prob_list/get', chartOf(this._data));
    if (!reply) {
      this._setFailed(true);
      reject();
      return;
    }
    this._data.data_element = opaque({ element: readLists(recordOf(reply).element) });
    this._take(
      this._entries.map(({ entry }) => ({
        notes: _convertAsciiToChar(entry.notes),
        dontprint: entry.dontprint,
      })),
    );
    resolve();
  }

  protected override async _send(edits: NotedEdit[]): Promise<boolean> {
    const request = { ...chartOf(this._data), elements: this._getParametersInputUpdate(edits) };
    const options = { isWrite: true };
    return (await tryAsk(this, 'save', '/pt_data/prob_list/update', request, options)) !== undefined;
  }

  /** The diagnoses first; an empty list is left out. */
  _getParametersInputUpdate(edits: NotedEdit[]) {
    const { storage_level = '', element_meaning = '' } = this._data.comp_def.daxel_options;
    return [false, true].flatMap(isProblem => {
      const lists = this._data.data_element.element.filter(list => isProblemList(list) === isProblem);
      const head = lists.find(list => list.class === (isProblem ? 'PROBLEM' : 'DIAGNOSIS')) ?? lists.at(-1);
      const list = this._entries.flatMap((it, index) => {
        const { parent_entity_id, parent_entity_name } = it.entry;
        const { notes = '', dontprint = 0 } = edits[index] ?? {};
        const update = { parent_entity_id, parent_entity_name, dontprint, notes: _convertCharToAscii(notes) };
        return isProblemList(it.list) === isProblem ? [update] : [];
      });
      if (!head || list.length === 0) return [];
      const { element_type_id, data_patient_id, value } = head;
      return [
        { element_type_id, storage_level, data_meaning: element_meaning, data_patient_id, value, list },
      ];
    });
  }

  private get _entries(): { list: ProblemListElement; entry: ProblemListEntry }[] {
    return this._data.data_element.element.flatMap(list => list.list.map(entry => ({ list, entry })));
  }

  private _item({ value }: ProblemListElement, entry: ProblemListEntry, edit: NotedEdit) {
    const data = { value, data_element: opaque(entry), pending_change: edit };
    return new DMHandoffProblemDiagnosisItem(this.parent, data, this._rowOptions);
  }
}

/** A list of any other class stands among the diagnoses. */
function isProblemList(list: ProblemListElement): boolean {
  return list.class === 'PROBLEM';
}
