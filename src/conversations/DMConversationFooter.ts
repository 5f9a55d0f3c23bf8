import type { DAXELMobile } from '../app/DAXELMobile';
import { recordOf } from '../app/requests/reading';
import { store, tellUndone } from '../app/requests/store';
import type { ComponentDefaults } from '../framework';
import { fitText } from '../records/fitText';
import { screenClass } from '../start';
import { findSent } from './findSent';
import {
  type ComposerData,
  composerDefaults,
  composerTemplate,
  type MenuEntry,
  MessageComposer,
} from './MessageComposer';
import { encodeMessage } from './messageText';
import { openChart } from './openChart';
import { openFollowUp } from './openFollowUp';
import { type ConversationMessage, type LastMessage, readMessage } from './records';

/** What has been entered, for a composer that takes it over. */
export interface ReplyDraft extends Pick<ComposerData, 'image_data' | 'video_object'> {
  message_content: string;
  priority_ind: number;
  /** The newest message that was known before the first try: the reply may be among those that came since. */
  after: number | undefined;
}

interface ConversationFooterData extends ComposerData {
  conversation_id: number;
  /** Whom the conversation is about, or who takes part in it. */
  title: string;
  /** The text as it will be sent, but for its encoding. */
  message_content: string;
  /** 2: important */
  priority_ind: number;
  reply_btn_active: boolean;
  /** In its stored form. */
  max_length: number;
  reload_footer: boolean;
  encntr_id: number | null;
  show_required_field_legend: boolean;
}

const defaults: ComponentDefaults<DMConversationFooter> = {
  tagName: 'dm-conversation-footer',
  templates: { k7r_tpl_dm_composer: composerTemplate },
  uiBindings: {
    reload_footer: ['textarea'],
    reply_btn_active: ['.k7r-dm-composer-send'],
    priority_ind: ['.k7r-dm-composer-send'],
    show_required_field_legend: ['.k7r-dm-composer-legend'],
    image_data: ['.k7r-dm-composer-photo'],
    video_object: ['.k7r-dm-composer-video'],
  },
  dataBindings: { list_videos_recorded: { methods: ['_showPreviewVideoRecorded'] } },
  data: {
    ...composerDefaults,
    conversation_id: 0,
    title: '',
    message_content: '',
    priority_ind: 1,
    reply_btn_active: false,
    max_length: 2900,
    reload_footer: false,
    encntr_id: null,
    show_required_field_legend: false,
  },
};

/** Where the user writes a reply, at the foot of a conversation. */
export class DMConversationFooter extends MessageComposer<ConversationFooterData> {
  private _after: number | undefined;
  /** The conversation's last message, kept up to date by its page: for a task about it, and to tell later what has come since. */
  newest: LastMessage | undefined;

  constructor(
    parent: DAXELMobile,
    data: Partial<ConversationFooterData>,
    { after, ...draft }: Partial<ReplyDraft> = {},
  ) {
    super('DMConversationFooter', defaults, parent, Object.assign(data, draft));
    this._after = after;
    this._data.reply_btn_active = this._data.message_content !== '';
    this.init();
  }

  protected override get _encounter(): number {
    return this._data.encntr_id ?? 0;
  }

  protected override _view() {
    const { message_content: text, reply_btn_active, show_required_field_legend } = this._data;
    return { text, isReady: reply_btn_active, legend: show_required_field_legend };
  }

  protected override _takeText(area: HTMLTextAreaElement): void {
    fitText(area, text => encodeMessage(text.trim()).length <= this._data.max_length);
    this._data.message_content = area.value.trim();
    this.data.reply_btn_active = this._data.message_content !== '';
    if (this._data.message_content) this.data.show_required_field_legend = false;
  }

  protected override _menu(): MenuEntry[] {
    const { encntr_id, priority_ind } = this._data;
    const isImportant = priority_ind === 2;
    return [
      ...(encntr_id
        ? [{ icon: 'quickview', label: 'Open QuickView', act: () => openChart(this, encntr_id) }]
        : []),
      {
        icon: 'plus',
        label: 'Add task',
        act: () => this.newest && openFollowUp(this.parent, encntr_id, this.newest),
      },
      { icon: 'video', label: 'Attach a video', act: () => void this.recordVideoButton.record() },
      {
        icon: 'exclamation',
        label: 'Important',
        isOn: isImportant,
        act: () => {
          this.data.priority_ind = isImportant ? 1 : 2;
        },
      },
    ];
  }

  /** A reply needs a text: an attachment alone waits for one. */
  protected override _send(): void {
    this.data.show_required_field_legend = !this._data.message_content;
    if (this._data.message_content) void this._sendReply();
  }

  /** Goes on when the page is left meanwhile. */
  private async _sendReply(): Promise<void> {
    const { parent, _data: data } = this;
    const { message_content, priority_ind, image_data, video_object } = data;
    this._after ??= this.newest?.message_id ?? 0;
    const draft = { message_content, priority_ind, image_data, video_object, after: this._after };
    const uncover = parent.showLoad();
    const sent = this._entered;
    this._onItsWay = sent;
    this.data.reply_btn_active = false;
    const message = await this._create(draft);
    this._onItsWay = undefined;
    uncover();
    this.data.reply_btn_active = data.message_content !== '';
    if (!message) {
      if (this.signal.aborted) this._tellUnsent(data.title, () => this._reopen(draft));
      return;
    }
    if (video_object) void this._deleteFile(video_object);
    this._after = undefined;
    if (this._isSame(sent)) this._clear();
    if (this.signal.aborted) this._noteBegun(undefined);
    parent.mediator.broadcast('AppendMessage', [message, data.conversation_id]);
    parent.mediator.broadcast('RefreshInboxList'); // nobody is notified of what they have written
  }

  /** The stored message; nothing when it is not stored, as far as anybody can tell. */
  private async _create(draft: ReplyDraft): Promise<ConversationMessage | undefined> {
    const { message_content, priority_ind, after = 0 } = draft;
    const { parent, _data: data } = this;
    const { conversation_id, title } = data;
    const asker = { parent, className: this.className }; // it goes on when the page is left
    const attachments = await this._upload().catch(() => undefined);
    if (!attachments) return undefined;
    const [attachment] = attachments;
    const message = {
      conversation_id,
      message_type: attachment?.media_type ?? 'TEXT',
      message: encodeMessage(message_content),
      session_id: parent.sessionId,
      session_key: parent.sessionKey,
      priority_ind,
      ...(attachment && { attachments }),
    };
    let found: ConversationMessage | undefined;
    const { isDone, items, reply } = await store(asker, '_sendReply', '/message/create', message, {
      items: [{ id: conversation_id, name: title }],
      look: async items => {
        const type = message.message_type;
        found = await findSent(parent, conversation_id, { text: message_content, type, after });
        return found ? items : [];
      },
    });
    if (isDone) return found ?? readMessage(recordOf(reply));
    if (!this.signal.aborted) tellUndone(parent, 'Failed to send message.', items, true);
    return undefined;
  }

  private _reopen(draft: ReplyDraft): void {
    const ViewConversation = screenClass('DMViewConversation');
    const page = new ViewConversation(this.parent, this._data.conversation_id, draft);
    this.parent.openPage(page.render(), null, true);
  }

  private _clear(): void {
    this._attach({});
    this.data.message_content = '';
    this.data.priority_ind = 1;
    this.data.reload_footer = !this._data.reload_footer;
  }
}
