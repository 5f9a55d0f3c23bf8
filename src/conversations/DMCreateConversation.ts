import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { ComponentBase, type ComponentDefaults } from '../framework';
import type { DMSelectProviderUtility } from '../recipients/DMSelectProviderUtility';
import { type EntityToken, isSameEntity } from '../recipients/EntityToken';
import { onTokenRemoved, tokenList } from '../recipients/tokens';
import { compactAge } from '../records/compactAge';
import { screenClass } from '../start';
import { markup, onActions } from '../ui';
import template from './DMCreateConversation.html?raw';
import { DMCreateConversationFooter } from './DMCreateConversationFooter';
import { DMInboxSelectRegarding } from './DMInboxSelectRegarding';
import type { NewConversationPageData } from './NewConversationPageData';
import type { ConversationRecord } from './records';

const patientBox = '.k7r-jq-dm-convo-regarding';

const defaults: ComponentDefaults<DMCreateConversation> = {
  templates: { k7r_tpl_dm_messaging_create_convo_page: template },
  uiBindings: {
    '/^regarding_list/': [patientBox],
    not_patient_specific: [patientBox],
    show_required_regarding_legend: [patientBox],
  },
  data: { regarding_list: [], not_patient_specific: false, show_required_regarding_legend: false },
};

/** The page of a new conversation: about whom it is, for whom, and its first message. Open it as a passing page. */
export class DMCreateConversation extends ComponentBase<NewConversationPageData> {
  private readonly _composer: DMCreateConversationFooter;
  private readonly _recipients: DMSelectProviderUtility;
  /** Who goes back from its page without a choice finds what they have searched for. */
  private readonly _patients: DMInboxSelectRegarding;
  /** About whom it was before. */
  private _formerPatient: EntityToken | undefined;

  /** It starts with what has been `entered`: a patient, recipients, a message, or all that an earlier page was left with. */
  constructor(
    parent: DAXELMobile,
    readonly jqParentPage: HTMLElement | null,
    fnConvoStarted: (conversation: ConversationRecord) => void,
    entered: Partial<NewConversationPageData> = {},
  ) {
    super('DMCreateConversation', defaults, parent, entered);
    const SendTo = screenClass('DMSelectProviderUtility');
    this._recipients = new SendTo(parent, this.data, {
      kinds: ['SERVICE', 'TEAM', 'TEAM_ROLE', 'PROVIDER'],
      encounterId: () => this._data.regarding_list[0]?.parent_entity_id ?? null,
    });
    this.registerChild(this._recipients, 'select-provider');
    this._composer = new DMCreateConversationFooter(parent, this.data, null, fnConvoStarted);
    this.registerChild(this._composer, 'dm-create-conversation-footer');
    this._patients = new DMInboxSelectRegarding(
      parent,
      patient => {
        parent.goBack();
        this._addRegarding(patient);
      },
      {
        select_encounter: true,
        title: 'Create Conversation',
        sub_header: 'Who is this conversation about?',
      },
    );
    if (this._data.regarding_list.length === 0) this._patients.render(); // they load while this page is read
    this.own(() => this._patients.end());
    this.init();
  }

  protected override _render(): HTMLElement {
    const { regarding_list, not_patient_specific, show_required_regarding_legend } = this._data;
    const [patient] = regarding_list;
    const { mrn = '', gender = '', birth_dt_tm = '' } = patient ?? {};
    const page = this.renderTemplate('k7r_tpl_dm_messaging_create_convo_page', {
      has_patient: patient !== undefined,
      tokens: tokenList(regarding_list),
      details: [mrn, gender, compactAge(birth_dt_tm)].filter(Boolean).join('\u00a0\u00a0 '),
      not_patient_specific,
      show_required_regarding_legend,
    });
    onActions(page, { back: () => this._composer.leave(), 'choose-patient': () => this._choosePatient() });
    page.addEventListener('backkey', press => {
      press.preventDefault();
      this._composer.leave();
    });
    const box = part(page, patientBox, HTMLElement);
    onTokenRemoved(box, () => this._removeRegarding());
    box.addEventListener('change', ({ target }) => {
      if (!(target instanceof HTMLInputElement)) return;
      this.data.not_patient_specific = target.checked;
      this.data.show_required_regarding_legend = false;
    });
    return page;
  }

  private _choosePatient(): void {
    this.parent.openPage(this._patients.jqDom);
    this.data.show_required_regarding_legend = false;
  }

  private _addRegarding(patient: EntityToken): void {
    const { data, _formerPatient: former } = this;
    data.regarding_list.push(patient);
    this._recipients.prepare();
    data.not_patient_specific = false;
    if (former && !isSameEntity(former, patient)) this._askForRecipients(patient);
  }

  private _removeRegarding(): void {
    [this._formerPatient] = this.data.regarding_list.splice(0);
  }

  /** Those who may know of one patient don't get to read of another unless the user says so. */
  private _askForRecipients(patient: EntityToken): void {
    const { data, parent } = this;
    const chosen = data.participant_list.splice(0);
    if (chosen.length === 0) return;
    const names = chosen.map(({ display_name }) => display_name).join('; ');
    parent.showConfirm(
      markup`<p>The conversation is now about <b>${patient.display_name}</b>.</p><p>Shall it still go to <b>${names}</b>?</p>`,
      true,
      isMeant => isMeant && data.participant_list.push(...chosen),
    );
  }
}
