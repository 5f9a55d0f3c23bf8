import type { DAXELMobile } from '../app/DAXELMobile';
import { mayBeDone } from '../app/requests/journal';
import type { RequestOf } from '../app/requests/Resources';
import { membersOf } from '../app/requests/reading';
import { store } from '../app/requests/store';
import { type ComponentDefaults, copyOf } from '../framework';
import { isSameRecord } from '../records/records';
import { screenClass } from '../start';
import type { MenuEntry } from '../ui';
import { findCreated, newestMessages } from './findCreated';
import { composerDefaults, composerTemplate, MessageComposer } from './MessageComposer';
import { encodeMessage } from './messageText';
import type { NewConversationPageData } from './NewConversationPageData';
import { type ConversationRecord, readConversation } from './records';

const sendRow = ['.k7r-dm-composer-send'];

/** What "Send" sends, but for the attachment. */
const sentMembers = [
  'regarding_list',
  'participant_list',
  'message',
  'high_priority',
  'private_convo',
] as const;

const defaults: ComponentDefaults<DMCreateConversationFooter> = {
  templates: { k7r_tpl_dm_composer: composerTemplate },
  uiBindings: {
    show_required_field_legend: ['.k7r-dm-composer-legend'],
    message_is_not_empty: sendRow,
    high_priority: sendRow,
    private_convo: sendRow,
    not_patient_specific: sendRow,
    '/^(regarding|participant)_list/': sendRow,
    image_data: ['.k7r-dm-composer-photo'],
    video_object: ['.k7r-dm-composer-video'],
  },
  dataBindings: { list_videos_recorded: { methods: ['_showPreviewVideoRecorded'] } },
  data: {
    ...composerDefaults,
    regarding_list: [],
    participant_list: [],
    not_patient_specific: false,
    show_required_regarding_legend: false,
    show_required_particpant_legend: false,
    message: '',
    high_priority: false,
    private_convo: false,
    show_required_field_legend: false,
    message_is_not_empty: false,
  },
};

/** Where the first message of a conversation is written, at the foot of the page that says for whom and about whom it is. */
export class DMCreateConversationFooter extends MessageComposer<NewConversationPageData> {
  /** `fnConvoStarted` gets the conversation once the server has it. */
  constructor(
    parent: DAXELMobile,
    data: Partial<NewConversationPageData>,
    _options?: null,
    readonly fnConvoStarted: (conversation: ConversationRecord) => void = () => {},
  ) {
    super('DMCreateConversationFooter', defaults, parent, data);
    this._data.message_is_not_empty = this._data.message.trim() !== '';
    this.init();
    void this._noteKnown();
  }

  protected override get _encounter(): number {
    const [about] = this._data.regarding_list;
    return about?.parent_entity_name === 'ENCOUNTER' ? about.parent_entity_id : 0;
  }

  protected override _view() {
    const { message, show_required_field_legend } = this._data;
    return { text: message, isReady: this._isComplete, legend: show_required_field_legend };
  }

  protected override _takeText(area: HTMLTextAreaElement): void {
    this._data.message = area.value.trim();
    this.data.message_is_not_empty = this._data.message !== '';
    if (this._data.message) this.data.show_required_field_legend = false;
  }

  protected override _menu(): MenuEntry[] {
    const { high_priority, private_convo } = this._data;
    return [
      { icon: 'video', label: 'Video', act: () => void this.recordVideoButton.record() },
      {
        icon: 'exclamation',
        label: 'Important',
        isOn: high_priority,
        act: () => {
          this.data.high_priority = !high_priority;
        },
      },
      {
        icon: 'lock',
        label: 'Private',
        isOn: private_convo,
        act: () => {
          this.data.private_convo = !private_convo;
        },
      },
    ];
  }

  /** What is missing is marked, here and on the page. */
  protected override _send(): void {
    const { participant_list, message } = this._data;
    this.data.show_required_particpant_legend = participant_list.length === 0;
    this.data.show_required_field_legend = !message;
    this.data.show_required_regarding_legend = !this._hasRegarding;
    if (this._isComplete) void this._createConvo();
  }

  private get _hasRegarding(): boolean {
    const { not_patient_specific, regarding_list } = this._data;
    return not_patient_specific || regarding_list.length > 0;
  }

  private get _isComplete(): boolean {
    const { participant_list, message } = this._data;
    return participant_list.length > 0 && message !== '' && this._hasRegarding;
  }

  /** The page is left as soon as the attachment has been taken. */
  private async _createConvo(): Promise<void> {
    const { parent } = this;
    const page = this.jqDom.closest<HTMLElement>('.ui-page');
    const uncover = parent.showLoad();
    const sent = this._entered;
    const taken = copyOf(membersOf(this._data, sentMembers));
    const delivery = this._deliver(async attachments => {
      uncover();
      // Who has not waited for the upload may have seen that it goes to the wrong people.
      if (!isSameRecord(taken, this._data)) return { why: 'It has been changed while it was being sent.' };
      if (page) parent.closePage(page);
      return this._store(this._request(attachments));
    });
    const { conversation, why } = (await delivery) ?? {};
    uncover();
    if (conversation) {
      void sent.video_object?.remove();
      this.fnConvoStarted(conversation);
      parent.showNotification('The message has been sent.', { type: 'success' });
    } else if (this.signal.aborted) this._tellUnsent(sent, this._title, why, () => this._reopen());
    else if (why) parent.showNotification(`The message was not sent. ${why}`, { type: 'error' });
  }

  /** The message itself doesn't wait for it. */
  private async _noteKnown(): Promise<void> {
    if (this._data.known_before !== undefined) return;
    const known = await newestMessages(this.parent).catch(() => undefined);
    if (this._data.known_before === undefined) this._data.known_before = known;
  }

  /** The conversation, or why the server doesn't have it, as far as anybody can tell. */
  private async _store(request: RequestOf<'/conversation/create'>) {
    const { parent, className, draft, _title: name, _encounter: encntr_id } = this;
    const uncover = parent.showLoad();
    const { regarding, participants, first_message } = request;
    // In whatever order they were chosen.
    const people = participants.map(it => `${it.parent_entity_name} ${it.parent_entity_id}`).toSorted();
    const id = JSON.stringify([regarding, people, first_message.message]);
    // What an earlier page has sent may have been there already when this one opened.
    if (this._data.known_before === undefined || this._isOfEarlierPage(id)) this._data.known_before = null;
    const before = this._data.known_before;
    let found: ConversationRecord | undefined;
    const { isDone, items, reply } = await store(
      { parent, className, draft },
      '_createConvo',
      '/conversation/create',
      request,
      {
        items: [{ id, name, encntr_id }],
        look: async items => {
          found = await findCreated(parent, before ?? {}, request);
          if (found && !before) throw new Error('The same may have been sent long ago');
          return found ? items : [];
        },
      },
    );
    uncover();
    if (items[0]?.outcome === 'refused') this._data.uploaded = null; // the server may have it no more
    return isDone ? { conversation: found ?? readConversation(reply) } : { why: items[0]?.words };
  }

  private _isOfEarlierPage(id: string): boolean {
    const { tried = [] } = this._data;
    this._data.tried = [...tried, id];
    return !tried.includes(id) && mayBeDone('/conversation/create', id);
  }

  private _reopen(): void {
    const { parent, fnConvoStarted, _data: entered } = this;
    const CreateConversation = screenClass('DMCreateConversation');
    const page = new CreateConversation(parent, parent.jqInboxPage, fnConvoStarted, entered);
    parent.openPage(page.render(), null, true);
  }

  /** For whom it is, or about whom. */
  private get _title(): string {
    const { regarding_list, participant_list } = this._data;
    const [patient] = regarding_list;
    return patient?.display_name ?? participant_list.map(({ display_name }) => display_name).join('; ');
  }

  private _request(attachments: Awaited<ReturnType<MessageComposer['_upload']>>) {
    const { parent, _data: data } = this;
    const [attachment] = attachments;
    const user = parent.userId ?? 0;
    return {
      user_id: user,
      private_ind: data.private_convo ? 1 : 0,
      session_id: parent.sessionId,
      session_key: parent.sessionKey,
      regarding: data.regarding_list.map(({ parent_entity_id, parent_entity_name }) => ({
        parent_entity_id,
        parent_entity_name,
      })),
      first_message: {
        priority_ind: data.high_priority ? 2 : 1,
        sender_prsnl_id: user,
        message: encodeMessage(data.message),
        message_type: attachment?.media_type ?? 'TEXT',
        ...(attachment && { attachments }),
      },
      participants: [
        ...data.participant_list.map(entity => ({ ...entity })),
        { parent_entity_name: 'PROVIDER', parent_entity_id: user },
      ],
    };
  }
}
