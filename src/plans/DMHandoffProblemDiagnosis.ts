import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { isOn, listOf, numberOf, recordOf, recordReader, textOf, wordOf } from '../app/requests/reading';
import { EditableComponent, type EditableData } from '../chart/EditableComponent';
import { chartOf, type PageComponentPlace } from '../chart/PageComponent';
import { type ComponentDefaults, type ComponentOptions, opaque } from '../framework';
import { _convertCharToAscii } from '../records/storedText';
import template from './DMHandoffProblemDiagnosis.html?raw';
import { DMHandoffProblemDiagnosisItem } from './DMHandoffProblemDiagnosisItem';
import { type NotedEdit, notedEdit } from './NotedItem';
import type { ProblemListElement, ProblemListEntry } from './resources';
import '../chart/component.css';

interface ProblemLists {
  element: ProblemListElement[];
}

/** By the kinds of list and entry, and the entry's id. */
type ProblemEdits = Record<string, NotedEdit>;

const readLists = listOf(
  recordReader<ProblemListElement>({
    class: wordOf,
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
  templates: { k7r_tpl_dm_handoff_problems_diagnoses_list: template },
  uiBindings: { data_element: true },
  data: { pending_change: {} },
};

/** The visit's diagnoses and the patient's problems, each with a note and whether it is printed. A save sends them all. */
export class DMHandoffProblemDiagnosis extends EditableComponent<
  EditableData<ProblemEdits, ProblemLists>,
  ProblemEdits,
  ProblemLists
> {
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
      this.fillSlot<DMHandoffProblemDiagnosisItem>(element, slot, former =>
        entriesOf(this._data.data_element).flatMap(({ list, entry }) => {
          const pending_change = this.data.pending_change[keyOf(list, entry)];
          if (isProblemList(list) !== isProblem || !pending_change) return [];
          const data = { value: list.value, data_element: opaque(entry), pending_change };
          return this._rowOf(
            former,
            data,
            () => new DMHandoffProblemDiagnosisItem(this.parent, data, this._rowOptions),
          );
        }),
      );
    fill('list-item-diagnosis', false);
    fill('list-item-problem', true);
    return element;
  }

  buildDataOptionsTpl() {
    const filled = entriesOf(this._data.data_element).map(({ list }) => list);
    return {
      has_diagnoses: filled.some(list => !isProblemList(list)),
      has_problems: filled.some(isProblemList),
      warns: isOn(this.parent.config.const_diag_warn_not_documented),
    };
  }

  protected override async _load(): Promise<ProblemLists | undefined> {
    const request = chartOf(this._data);
    const reply = await tryAsk(this._asker, '_fetchInputData', '/pt_data/prob_list/get', request);
    return reply && opaque({ element: readLists(recordOf(reply).element) });
  }

  protected override _read(lists: ProblemLists): ProblemEdits {
    return Object.fromEntries(
      entriesOf(lists).map(({ list, entry }) => [
        keyOf(list, entry),
        notedEdit({ ...entry, name: entry.display }),
      ]),
    );
  }

  protected override async _send(edits: ProblemEdits): Promise<boolean> {
    const request = { ...chartOf(this._data), elements: this._getParametersInputUpdate(edits) };
    const options = { isWrite: true };
    return (await tryAsk(this, 'save', '/pt_data/prob_list/update', request, options)) !== undefined;
  }

  /** The diagnoses first; an empty list is left out. */
  _getParametersInputUpdate(edits: ProblemEdits) {
    const { storage_level = '', element_meaning = '' } = this._data.comp_def.daxel_options;
    return [false, true].flatMap(isProblem => {
      const lists = (this._data.data_element?.element ?? []).filter(it => isProblemList(it) === isProblem);
      const entries = entriesOf({ element: lists });
      const head =
        lists.findLast(list => list.class === (isProblem ? 'PROBLEM' : 'DIAGNOSIS')) ?? lists.at(-1);
      if (!head || entries.length === 0) return [];
      const list = entries.map(({ list, entry }) => {
        const { parent_entity_id, parent_entity_name } = entry;
        const { notes = '', dontprint = 0 } = edits[keyOf(list, entry)] ?? {};
        return { parent_entity_id, parent_entity_name, dontprint, notes: _convertCharToAscii(notes) };
      });
      const { element_type_id, data_patient_id, value } = head;
      return [
        { element_type_id, storage_level, data_meaning: element_meaning, data_patient_id, value, list },
      ];
    });
  }
}

function entriesOf({ element }: ProblemLists = { element: [] }) {
  return element.flatMap(list => list.list.map(entry => ({ list, entry })));
}

/** What is a diagnosis and a problem has a note as each. */
function keyOf(list: ProblemListElement, entry: ProblemListEntry): string {
  return `${list.class} ${entry.parent_entity_name} ${entry.parent_entity_id || entry.display}`;
}

/** A list of any other class stands among the diagnoses. */
function isProblemList(list: ProblemListElement): boolean {
  return list.class === 'PROBLEM';
}
