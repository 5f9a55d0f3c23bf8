import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { numberOf } from '../app/requests/reading';
import { ComponentBase, type ComponentDefaults, type Resolve } from '../framework';
import { compactAge } from '../records/compactAge';
import { readDemographics } from '../records/demographics';
import { longWord } from '../records/records';
import { onActions } from '../ui';
import './DMConverstationHeader.css';
import template from './DMConverstationHeader.html?raw';
import { openChart } from './openChart';
import { type ConversationParticipant, type ConversationRecord, patientIn } from './records';

interface ConversationHeaderData extends Pick<ConversationRecord, 'regarding' | 'participants'> {
  /** Null until the encounter has been looked up. */
  person_id: number | null;
  location: string;
  service: string;
  is_all_patient_info_available: boolean;
}

const defaults: ComponentDefaults<DMConverstationHeader> = {
  templates: { k7r_tpl_dm_conversation_header: template },
  initList: [{ method: '_fetchPatient', blocks: false }],
  uiBindings: { is_all_patient_info_available: true, participants: true },
  data: { person_id: null, location: '', service: '', is_all_patient_info_available: false },
};

/** Says whom a conversation is about, or who takes part in it. The page around knows the way back. */
export class DMConverstationHeader extends ComponentBase<ConversationHeaderData> {
  constructor(parent: DAXELMobile, data: Pick<ConversationHeaderData, 'regarding' | 'participants'>) {
    super('DMConverstationHeader', defaults, parent, data);
    this.init();
  }

  /** What the conversation's record lacks. Without it the record's own words stay. */
  async _fetchPatient(resolve: Resolve): Promise<void> {
    const encntr_id = patientIn(this._data)?.parent_entity_id;
    if (encntr_id) await this._lookUp(encntr_id);
    this.data.is_all_patient_info_available = true;
    resolve();
  }

  protected override _render(): HTMLElement {
    const { participants, location, service, is_all_patient_info_available: isKnown } = this._data;
    const patient = patientIn(this._data);
    const name = this._data.regarding[0]?.display_name || surnames(participants);
    const header = this.renderTemplate('k7r_tpl_dm_conversation_header', {
      exist_patient_in_conversation: patient !== undefined,
      name,
      letters: longWord(name),
      age: patient && compactAge(patient.birth_date),
      sex: patient?.gender.charAt(0),
      place:
        patient &&
        [
          location || `${patient.unit} ${patient.room}`.trim(),
          ...(isKnown && (location || service) ? [`-\u00a0${service.trim() || 'No Admit Service'}`] : []),
        ].join(' '),
    });
    onActions(header, {
      details: () => this.parent.mediator.broadcast('OpenConversationDetails'),
      chart: () => patient && openChart(this, patient.parent_entity_id, this._data.person_id),
    });
    return header;
  }

  private async _lookUp(encntr_id: number): Promise<void> {
    const info = await tryAsk(this, '_fetchEncounterInfo', '/encounter/info/get', { encntr_id });
    const person_id = numberOf(info?.person_id);
    if (!person_id) return;
    this.data.person_id = person_id;
    const request = { person_id, encntr_id };
    const reply = await tryAsk(this, '_fetchDemographicsData', '/pt_data/demographics/get', request);
    if (!reply) return;
    const { location, service } = readDemographics(reply);
    Object.assign(this._data, { location, service });
  }
}

/** "Ashgrove and Demo", or with the number of the others. */
function surnames(participants: readonly ConversationParticipant[]): string {
  const [first, second] = participants.map(({ display_name_full }) => display_name_full.replace(/,.*/s, ''));
  if (first === undefined || second === undefined) return '';
  const others = participants.length - 2;
  return others > 0 ? `${first}, ${second} and ${others} others` : `${first} and ${second}`;
}
