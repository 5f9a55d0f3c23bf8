import type { DAXELMobile } from '../app/DAXELMobile';
import type { MediaAttachment } from '../app/device/DeviceServices';
import { isOnScreen } from '../app/pages/pageCopies';
import { membersOf, recordOf } from '../app/requests/reading';
import { store, tellUndone } from '../app/requests/store';
import type { ComponentDefaults } from '../framework';
import { fitText } from '../records/fitText';
import { screenClass } from '../start';
import { announce, type MenuEntry } from '../ui';
import { findSent } from './findSent';
import {
  type ComposerData,
  composerDefaults,
  composerTemplate,
  type Entered,
  MessageComposer,
} from './MessageComposer';
import { encodeMessage } from './messageText';
import { openChart } from './openChart';
import { openFollowUp } from './openFollowUp';
import { type ConversationMessage, type LastMessage, readMessage } from './records';

const draft = [
  'message_content',
  'priority_ind',
  'image_data',
  'video_object',
  'uploaded',
  'known_before',
] as const;

/** What has been entered, for a composer that takes it over. */
export type ReplyDraft = Pick<ConversationFooterData, (typeof draft)[number]>;

interface ConversationFooterData extends ComposerData {
  conversation_id: number;
  /** Whom the conversation is about, or who takes part in it. */
  title: string;
  /** The text as it will be sent, but for its encoding. */
  message_content: string;
  /** 2: important */
  priority_ind: number;
  /** The newest message before the first try to send: the reply may be among those that came since. Null before it. */
  known_before: number | null;
  reply_btn_active: boolean;
  /** In its stored form. */
  max_length: number;
  encntr_id: number | null;
  show_required_field_legend: boolean;
}

const defaults: ComponentDefaults<DMConversationFooter> = {
  templates: { k7r_tpl_dm_composer: composerTemplate },
  uiBindings: {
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
    known_before: null,
    reply_btn_active: false,
    max_length: 2900,
    encntr_id: null,
    show_required_field_legend: false,
  },
};

/** Where the user writes a reply, at the foot of a conversation. */
export class DMConversationFooter extends MessageComposer<ConversationFooterData> {
  /** The conversation's last message, kept up to date by its page: for a task about it, and to tell later what has come since. */
  newest: LastMessage = readMessage({});

  constructor(parent: DAXELMobile, data: Partial<ConversationFooterData>) {
    super('DMConversationFooter', defaults, parent, data);
    this._data.reply_btn_active = this._data.message_content !== '';
    this.init();
  }

  protected override get _encounter(): number {
    return this._data.encntr_id ?? 0;
  }

  protected override get _isLeft(): boolean {
    return super._isLeft || !isOnScreen(this.jqDom.closest<HTMLElement>('.ui-page'));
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
        act: () => openFollowUp(this.parent, encntr_id, this.newest),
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
    data.known_before ??= this.newest.message_id;
    const reply = membersOf(data, draft);
    const sent = this._entered;
    const isByKeyboard = this.jqDom.querySelector(':focus-visible') !== null;
    const uncover = parent.showLoad();
    this.data.reply_btn_active = false;
    const { message, undone } = (await this._deliver(uploaded => this._create(reply, uploaded))) ?? {};
    const [failure] = undone ?? [];
    if (failure?.outcome === 'refused') data.uploaded = null; // the server may have it no more
    reply.uploaded = data.uploaded;
    uncover();
    if (this._isTakenBack) {
      this.data.reply_btn_active = data.message_content !== '';
      return;
    }

    const waits = !message && !this.signal.aborted && this._isSame(sent);
    if (!waits) this._clear(sent);
    this.data.reply_btn_active = data.message_content !== '';
    if (message) {
      announce('Sent');
      void sent.video_object?.remove();
      parent.mediator.broadcast('AppendMessage', [message, data.conversation_id]);
      parent.mediator.broadcast('RefreshInboxList'); // nobody is notified of what they have written
      if (isByKeyboard) {
        this.flush();
        this.jqDom.querySelector('textarea')?.focus({ preventScroll: true });
      }
    } else if (!waits) this._offerAgain(reply, sent, failure?.words);
    else {
      const { _isLeft: isLeft } = this;
      const unsent = undone ?? [{ id: '', name: data.title, outcome: 'refused', words: '' }];
      if (undone || isLeft) tellUndone(parent, 'Failed to send message.', unsent, true, isLeft, this);
    }
  }

  /** On a page of its own: here it has given way to other things. */
  private _offerAgain(reply: ReplyDraft, sent: Entered, why?: string): void {
    const { parent, _data: data } = this;
    this._tellUnsent(sent, data.title, why, () => {
      const ViewConversation = screenClass('DMViewConversation');
      const thread = new ViewConversation(parent, data.conversation_id, reply);
      // Who goes back before it could be read still has the message.
      const goBack = () => thread.isLoaded || this._offerAgain(reply, sent, why);
      parent.openPage(thread.render(), goBack, true);
    });
  }

  /** The stored message, or why it is not stored, as far as anybody can tell. */
  private async _create(
    { message_content, priority_ind, known_before }: ReplyDraft,
    attachments: MediaAttachment[],
  ) {
    const { parent, className, draft, _data: data } = this;
    const { conversation_id, title } = data;
    const [attachment] = attachments;
    const request = {
      conversation_id,
      message_type: attachment?.media_type ?? 'TEXT',
      message: encodeMessage(message_content),
      session_id: parent.sessionId,
      session_key: parent.sessionKey,
      priority_ind,
      ...(attachment && { attachments }),
    };
    let found: ConversationMessage | undefined;
    const asker = { parent, className, draft }; // it goes on when the page is left
    const { isDone, items, reply } = await store(asker, '_sendReply', '/message/create', request, {
      items: [{ id: `${conversation_id} ${request.message}`, name: title, encntr_id: this._encounter }],
      look: async items => {
        found = await findSent(parent, conversation_id, request, known_before ?? 0);
        return found ? items : [];
      },
    });
    return isDone ? { message: found ?? readMessage(recordOf(reply)) } : { undone: items };
  }

  /** What has been sent goes; what has been entered since stays. */
  private _clear({ text, image_data, video_object }: Entered): void {
    const { data, _data } = this;
    if (_data.image_data === image_data) data.image_data = false;
    if (_data.video_object === video_object) data.video_object = null;
    _data.known_before = _data.uploaded = null;
    if (_data.message_content !== text) return;
    data.message_content = '';
    data.priority_ind = 1;
    this.redraw('textarea');
  }
}
