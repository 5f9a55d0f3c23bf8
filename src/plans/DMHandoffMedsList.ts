import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { listOf, numberOf, recordReader, textOf, wordOf } from '../app/requests/reading';
import { EditableComponent, type EditableData } from '../chart/EditableComponent';
import { chartOf, type PageComponentPlace } from '../chart/PageComponent';
import { type ComponentDefaults, type ComponentOptions, opaque } from '../framework';
import { _convertCharToAscii } from '../records/storedText';
import { DMHandoffMedsItem } from './DMHandoffMedsItem';
import template from './DMHandoffMedsList.html?raw';
import { type NotedEdit, notedEdit } from './NotedItem';
import type { MedListRecord, MedRecord } from './resources';
import '../chart/component.css';

/** By their orders; what comes without one, by its name. */
type MedEdits = Record<string, NotedEdit>;

/** Scheduled, as needed, and infusions. What is of another class is neither shown nor sent. */
const groups = ['SCH', 'PRN', 'IV'];

const readMeds = recordReader<MedListRecord>({
  data_patient_id: numberOf,
  order_id: value => (typeof value === 'number' ? value : undefined),
  list: listOf(
    recordReader<MedRecord>({
      class: wordOf,
      name: textOf,
      dose_string: textOf,
      notes: textOf,
      dontprint: numberOf,
      discontinued_ind: numberOf,
      stopped_ind: numberOf,
      suspended_ind: numberOf,
      order_id: numberOf,
      abx: value => value,
      abx_date: value => value,
    }),
  ),
});

const defaults: ComponentDefaults<DMHandoffMedsList> = {
  templates: { k7r_tpl_dm_handoff_meds: template },
  uiBindings: { data_element: true },
  data: { pending_change: {} },
};

/** The patient's medications, each with a note and whether it is printed. A save sends them all. */
export class DMHandoffMedsList extends EditableComponent<
  EditableData<MedEdits, MedListRecord>,
  MedEdits,
  MedListRecord
> {
  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffMedsList', defaults, parent, data, options);
    this.init();
  }

  protected override _render(): HTMLElement {
    const { comp_def, data_element } = this._data;
    const meds = data_element?.list ?? [];
    const filled = meds.map(med => [med.class, true]);
    const view = { title: comp_def.header_title, ...Object.fromEntries(filled) };
    const element = this.renderTemplate('k7r_tpl_dm_handoff_meds', view);
    for (const group of groups) {
      this.fillSlot<DMHandoffMedsItem>(element, `meds-${group.toLowerCase()}`, former =>
        meds.flatMap(med => {
          const pending_change = this.data.pending_change[keyOf(med)];
          if (med.class !== group || !pending_change) return [];
          const data = { data_element: opaque(med), pending_change };
          return this._rowOf(former, data, () => new DMHandoffMedsItem(this.parent, data, this._rowOptions));
        }),
      );
    }
    return element;
  }

  protected override async _load(): Promise<MedListRecord | undefined> {
    const { person_id, encntr_id, service_cd, team_id } = this._data;
    const request = { person_id, encntr_id, team_id, service_cd };
    const reply = await tryAsk(this._asker, '_fetchMedsList', '/pt_data/med_list/get', request);
    if (!reply) return undefined;
    const meds = readMeds(reply);
    return opaque({ ...meds, list: meds.list.filter(med => groups.includes(med.class)) });
  }

  protected override _read({ list }: MedListRecord): MedEdits {
    return Object.fromEntries(list.map(med => [keyOf(med), notedEdit(med)]));
  }

  protected override async _send(edits: MedEdits): Promise<boolean> {
    const { comp_def, data_element } = this._data;
    if (!data_element) return false;
    const { element_type_id, storage_level = '', element_meaning = '' } = comp_def.daxel_options;
    const { data_patient_id, order_id, list } = data_element;
    const element = {
      storage_level,
      data_patient_id,
      element_type_id: Number(element_type_id),
      value: '',
      ...(order_id !== undefined && { order_id }),
      list: list.map(med => ({
        abx: med.abx,
        notes: _convertCharToAscii(edits[keyOf(med)]?.notes ?? ''),
        dontprint: edits[keyOf(med)]?.dontprint ?? med.dontprint,
        abx_date: med.abx_date,
        data_patient_id,
        order_id: med.order_id,
      })),
      data_meaning: element_meaning,
    };
    const request = { ...chartOf(this._data), elements: [element] };
    const options = { isWrite: true };
    return (await tryAsk(this, 'save', '/pt_data/med_list/update', request, options)) !== undefined;
  }
}

function keyOf({ order_id, name }: MedRecord): string | number {
  return order_id || name;
}
