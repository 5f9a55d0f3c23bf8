import type { DAXELMobile } from '../app/DAXELMobile';
import { isInFront, onReturn } from '../app/device/foreground';
import { askServer, tryAsk } from '../app/requests/ask';
import { insist } from '../app/requests/insist';
import { numberOf, recordOf } from '../app/requests/reading';
import {
  ComponentBase,
  type ComponentDefaults,
  KeptRows,
  loadingPage,
  MoreRows,
  type NextPage,
  type Resolve,
  renderTemplate,
} from '../framework';
import { announce, markup, onActions, pages } from '../ui';
import { ConversationDetails } from './ConversationDetails';
import { DMConversationFooter, type ReplyDraft } from './DMConversationFooter';
import { DMConverstationHeader } from './DMConverstationHeader';
import { DMConvoMessage } from './DMConvoMessage';
import './DMViewConversation.css';
import template from './DMViewConversation.html?raw';
import { joinMessages, withMessage } from './joinMessages';
import { availabilityOf, type Presence } from './presence';
import { ReaderPlace } from './ReaderPlace';
import { maxNumMsgRequest, readSince } from './readSince';
import { recordActions } from './recordActions';
import {
  type ConversationMessage,
  type ConversationParticipant,
  type ConversationRecord,
  patientIn,
  readConversation,
  readMessage,
  readResponseActions,
} from './records';
import { seenByLines } from './seenBy';

const defaults: ComponentDefaults<DMViewConversation> = {
  templates: { k7r_tpl_dm_messaging_view_convo_page: template },
  initList: [{ method: '_fetchConversation' }],
};

const maxNumMsgPrint = 20;

/** In milliseconds: a network that took an answer away is often back soon. */
const retry = 20_000;

/** The page of a conversation: whom it is about, its messages, and where the user answers. */
export class DMViewConversation extends ComponentBase {
  readonly conversationId: number;
  /** Empty until the conversation has been read. */
  conversationData: ConversationRecord = readConversation({});
  /** All that are held, the oldest first. */
  messageList: ConversationMessage[] = [];
  /** The first on the page. */
  oldestMessageId = 0;
  /** The server may have older ones than those held. */
  moreMessagesToLoad = true;
  /** False until the conversation has been read: nobody can write into it. */
  isLoaded = false;

  /** Up to this message nothing is missing. What has been pushed since may have gaps. */
  private _newestRead = 0;
  private _newestSeen = 0;
  /** How often it was asked what is new, and the newest of these questions that has an answer. */
  private readonly _news = { asked: 0, answered: 0 };
  /** "Seen by …" under each message. */
  private _seenBy = new Map<number, string>();
  private readonly _presences = new Map<number, Presence>();
  private _header: DMConverstationHeader | undefined;
  private _footer: DMConversationFooter | undefined;
  private readonly _reader = new ReaderPlace(this, () => this._seenMostRecent());
  private readonly _aloneNote = markup`
    <p class="ui-note ui-warn" role="status" hidden><ui-icon name="warning"></ui-icon>Nobody else takes part in this conversation any more.</p>`.toElement();
  private readonly _gapNote = markup`
    <p class="ui-note ui-warn" role="status" hidden><ui-icon name="warning"></ui-icon>Failed to load new messages. There may be some that do not show here.</p>`.toElement();
  private readonly _more = new MoreRows(this, () => this._loadOlderMessages());
  private readonly _rows = new KeptRows<ConversationMessage, DMConvoMessage>(this, {
    readsUp: true,
    keyOf: ({ message_id }) => String(message_id),
    make: message =>
      new DMConvoMessage(this.parent, {
        message,
        seen_by: this._seenBy.get(message.message_id) ?? '',
        presence: this._presenceOf(message),
      }),
    takes: (row, message) => row.takes(message),
  });

  constructor(
    parent: DAXELMobile,
    conversationId: number | string,
    private readonly _draft?: ReplyDraft,
  ) {
    super('DMViewConversation', defaults, parent);
    this.conversationId = numberOf(conversationId);
    this._listen();
    this.init();
  }

  // The first read

  async _fetchConversation(resolve: Resolve): Promise<void> {
    const request = { conversation_id: this.conversationId, max_num_messages: maxNumMsgRequest };
    const read = await insist(this, 'render', '/conversation/read', request);
    if (!read) {
      this.parent.closePage(this.jqDom);
      return;
    }
    this.conversationData = { ...readConversation(read), conversation_id: this.conversationId };
    const messages = read.message_list.map(readMessage).reverse();
    // Some servers give fewer than they are asked for: only a page that brings nothing is the last.
    this.moreMessagesToLoad = messages.length > 0;
    this._newestRead = messages.at(-1)?.message_id ?? 0;
    this.messageList = joinMessages(this.messageList, messages);
    const first = this.messageList.at(-maxNumMsgPrint) ?? this.messageList[0];
    this.oldestMessageId = first?.message_id ?? 0;
    this.isLoaded = true;
    resolve();
  }

  protected override _renderLoading(): HTMLElement {
    return this._named(renderTemplate(loadingPage).toElement());
  }

  protected override _init(): void {
    const { parent, conversationData: conversation } = this;
    const { regarding, participants } = conversation;
    this._header = new DMConverstationHeader(parent, { regarding, participants });
    this.registerChild(this._header, 'conversation-header');
    const patient = patientIn(conversation);
    this._footer = new DMConversationFooter(parent, {
      ...this._draft,
      conversation_id: this.conversationId,
      title: patient?.display_name ?? participants.map(it => it.display_name_full).join('; '),
      encntr_id: patient?.parent_entity_id ?? null,
    });
    this.registerChild(this._footer, 'dm-conversation-footer');
    void this._getParticipantAvailability();
  }

  protected override _render(): HTMLElement {
    const page = this._named(this.renderTemplate('k7r_tpl_dm_messaging_view_convo_page'));
    page
      .querySelector('main')
      ?.append(this._more.element, this._rows.element, this._gapNote, this._aloneNote);
    this._noteWhoReads();
    onActions(page, { back: () => this._footer?.leave() });
    page.addEventListener('backkey', press => {
      press.preventDefault();
      this._footer?.leave();
    });
    this._showRows();
    return page;
  }

  protected override _afterInDocument(): void {
    if (this._footer) this._reader.watch(this._footer.jqDom);
    this._reader.scrollToEnd();
    this._more.start();
    this._seenMostRecent();
  }

  /** By these the start router finds the page, and the inbox tells of nothing that is on screen. */
  private _named(page: HTMLElement): HTMLElement {
    page.setAttribute('DMViewConversation', String(this.conversationId));
    page.setAttribute('location_hash', `conversation/${this.conversationId}`);
    return page;
  }

  // What comes while it is open

  private _listen(): void {
    const { parent, conversationId, signal } = this;
    parent.mediator.listen(this, {
      onNewMessage: payload => {
        if (numberOf(payload.conversation_id) !== conversationId) return;
        this._appendMessage(readMessage(payload));
        void this._catchUp(); // nobody is notified of what they have written elsewhere: it may be the question
      },
      onAppendMessage: (message, conversation) => {
        if (conversation !== conversationId) return;
        this._appendMessage(message);
        void this._catchUp();
      },
      onNewsMissed: () => void this._catchUp(),
      onMessageSeen: payload => this._updateSeen(recordOf(payload)),
      // The notification of a message that has come while the reader was further up.
      onTapNewMessage: payload => {
        if (numberOf(payload?.conversation_id) === conversationId) this._reader.scrollToEnd();
      },
      onOpenConversationDetails: () => {
        if (pages.active === this.jqDom) new ConversationDetails(this, this.conversationData);
      },
    });
    this.own(onReturn(() => void this._catchUp()));
    addEventListener('focus', () => void this._catchUp(), { signal }); // no notification reaches a desktop
    this.own(
      pages.onChange((page, transition) => {
        if (page !== this.jqDom) {
          // A patient's voice would go on over the chart of another.
          for (const video of this.jqDom.querySelectorAll('video')) video.pause();
          if (this.jqDom.contains(document.fullscreenElement)) void document.exitFullscreen();
          return;
        }
        if (transition === 'forward') this._reader.scrollToEnd(); // who opens it again wants to see what is new
        this._seenMostRecent();
        if (transition !== 'none') void this._catchUp();
      }),
    );
  }

  /** False for one that is held already: it may come from the composer and from the push service. */
  _appendMessage(message: ConversationMessage): false | undefined {
    const { message_id } = message;
    if (!message_id || this.messageList.some(held => held.message_id === message_id)) return false;
    this.messageList = withMessage(this.messageList, message);
    if (!this.isLoaded) return undefined;
    this.oldestMessageId ||= message_id;
    this._showRows();
    this._showNewest(message);
    this._seenMostRecent();
    return undefined;
  }

  /** Who reads further up stays there, and is told. */
  private _showNewest({ sender_prsnl_id, sender_full_name, message }: ConversationMessage): void {
    const { parent, _reader: reader } = this;
    const { isNearEnd } = reader;
    const isOwn = sender_prsnl_id === parent.userId;
    if (isNearEnd || isOwn) reader.scrollToEnd('smooth');
    if (!isOwn && pages.active === this.jqDom) {
      if (isNearEnd) announce(`${sender_full_name}: ${message}`);
      else
        parent.showNotification(markup`<b>${sender_full_name}:</b> ${message}`, {
          isNews: true,
          timeout: 5000,
          onCloseClick: () => reader.scrollToEnd('smooth'),
        });
    }
  }

  /** Reads again what a notification may have failed to bring. */
  private async _catchUp(): Promise<void> {
    if (!this.isLoaded) return;
    const { parent, conversationId, signal, _news: news } = this;
    const turn = ++news.asked;
    const read = () => readSince(parent, conversationId, this._newestRead, { signal });
    // Who has put off the password reads on here: each try would ask for it again.
    const since = parent.password ? await read().catch(() => undefined) : undefined;
    if (turn === news.asked) this._noteGap(!since);
    // One that was overtaken would bring back who has left since.
    if (since && turn >= news.answered) {
      news.answered = turn;
      this._takeParticipants(since.conversation);
      this._takeMessages(since.messages);
    }
    this._seenMostRecent();
  }

  /** That nobody has answered must be true: the answer may be "No, stop it". */
  private _noteGap(isThere: boolean): void {
    const { _gapNote: note, _reader: reader, _news: news } = this;
    const isNew = isThere && note.hidden;
    note.hidden = !isThere;
    if (isNew && reader.isNearEnd) reader.scrollToEnd('smooth');
    const { asked } = news;
    if (isThere) this.timeout(() => asked === news.asked && void this._catchUp(), retry);
  }

  private _takeMessages(read: ConversationMessage[]): void {
    const { parent, messageList: before, _reader: reader } = this;
    this._newestRead = read.at(-1)?.message_id ?? this._newestRead;
    this.messageList = joinMessages(before, read);
    this._rows.renew(this.messageList);
    this._showRows();
    const newest = this.messageList.at(-1);
    if (newest && newest.message_id !== before.at(-1)?.message_id) {
      parent.mediator.broadcast('RefreshInboxList');
      this._showNewest(newest);
    }
    // What has come between others has moved the newest down.
    else if (this.messageList.length > before.length && reader.isNearEnd) reader.scrollToEnd('smooth');
  }

  /** Who writes on has to know who reads it by now. */
  private _takeParticipants({ participants }: ConversationRecord): void {
    const { conversationData: conversation, _header: header } = this;
    const isSame = JSON.stringify(participants) === JSON.stringify(conversation.participants);
    if (isSame || participants.length === 0 || !header) return;
    conversation.participants = participants;
    header.data.participants = participants;
    this._noteWhoReads();
    void this._getParticipantAvailability();
  }

  private _noteWhoReads(): void {
    const { parent, conversationData, _reader: reader, _aloneNote: note } = this;
    const { participants } = conversationData;
    const isUser = (it: ConversationParticipant) =>
      it.parent_entity_name === 'PROVIDER' && it.parent_entity_id === parent.userId;
    note.hidden = participants.length === 0 || !participants.every(isUser);
    if (!note.hidden && reader.isNearEnd) reader.scrollToEnd('smooth');
  }

  private _updateSeen({ message_id, response_action }: Record<string, unknown>): void {
    const message = this.messageList.find(held => held.message_id === numberOf(message_id));
    const actions = readResponseActions(response_action);
    // Each tells of all: a shorter list has been overtaken by its successor.
    if (!message || actions.length < message.response_action.length) return;
    message.response_action = actions;
    this._drawSeenBy();
  }

  // Older messages

  async _loadOlderMessages(): Promise<NextPage> {
    let oldest = this._oldestShown;
    if (oldest === 0) {
      if (!this.moreMessagesToLoad) return 'all';
      const read = await tryAsk(
        this,
        '_loadOlderMessages',
        '/conversation/read',
        {
          conversation_id: this.conversationId,
          max_num_messages: maxNumMsgRequest,
          last_message_id: this.oldestMessageId,
        },
        { action: 'load messages' },
      );
      if (!read) return 'failed';
      const older = read.message_list.map(readMessage).reverse();
      const held = this.messageList.length;
      this.messageList = joinMessages(this.messageList, older);
      oldest = this.messageList.length - held;
      this.moreMessagesToLoad = oldest > 0;
    }
    const first = Math.max(0, oldest - maxNumMsgPrint);
    this.oldestMessageId = this.messageList[first]?.message_id ?? 0;
    this._showRows();
    return first > 0 || this.moreMessagesToLoad ? 'more' : 'all';
  }

  private get _oldestShown(): number {
    return Math.max(
      0,
      this.messageList.findIndex(({ message_id }) => message_id === this.oldestMessageId),
    );
  }

  private _showRows(): void {
    this._drawSeenBy();
    this._rows.show(this.messageList.slice(this._oldestShown));
    const newest = this.messageList.at(-1);
    if (newest && this._footer) this._footer.newest = newest;
  }

  private _drawSeenBy(): void {
    this._seenBy = seenByLines(this.messageList, this.parent.userId);
    for (const { data, _data } of this._rows.shown)
      data.seen_by = this._seenBy.get(_data.message.message_id) ?? '';
  }

  // What the user has read

  /** Only what is before the user's eyes has been read. */
  _seenMostRecent(): void {
    const newest = this.messageList.at(-1);
    const isSeen = this.isLoaded && this._reader.isNearEnd && pages.active === this.jqDom && isInFront();
    // Who has put off the password would be asked for it by each receipt.
    if (!newest || !isSeen || newest.message_id === this._newestSeen || !this.parent.password) return;
    this._newestSeen = newest.message_id;
    void this._sendReceipts(newest);
  }

  /** One that fails is sent again at the next occasion. */
  private async _sendReceipts({ message_id, response_action }: ConversationMessage): Promise<void> {
    const { parent, conversationData: conversation } = this;
    const isMissing = (type: string) =>
      !response_action.some(
        it => it.prsnl_id === parent.userId && it.action_type === type && it.action_value_ind === 1,
      );
    const due = (['READ', 'SEEN'] as const).filter(isMissing);
    // What was read may have been marked as unread since.
    if (conversation.unread_messages > 0 && !due.includes('READ')) due.unshift('READ');
    if (due.length === 0 || (await recordActions(this, '_seenMostRecent', message_id, due))) {
      conversation.unread_messages = 0;
      parent.mediator.broadcast('MessageRead', [this.conversationId, message_id]);
    } else if (this._newestSeen === message_id) this._newestSeen = 0;
  }

  // Who is there

  private async _getParticipantAvailability(): Promise<void> {
    const people = this.conversationData.participants.filter(it => it.parent_entity_name === 'PROVIDER');
    await Promise.all(people.map(({ parent_entity_id }) => this._fetchPresence(parent_entity_id)));
    for (const { data, _data } of this._rows.shown) data.presence = this._presenceOf(_data.message);
  }

  private async _fetchPresence(id: number): Promise<void> {
    const { parent, signal } = this;
    try {
      const user = await askServer(parent, 'GET', `/user/${id}`, null, { signal });
      const status = availabilityOf(user.availability_status);
      this._presences.set(id, { status, hasAvatar: user.avatar_file !== null });
    } catch (failure) {
      parent.reportError(`Promise UserStatus failed. ${failure}`, 'PROMISE_FAILED');
    }
  }

  /** Nothing for somebody who has left the conversation. */
  private _presenceOf({ sender_prsnl_id }: ConversationMessage): Presence | null {
    const isThere = this.conversationData.participants.some(
      it => it.parent_entity_name === 'PROVIDER' && it.parent_entity_id === sender_prsnl_id,
    );
    return isThere ? (this._presences.get(sender_prsnl_id) ?? { status: 'OFFLINE', hasAvatar: false }) : null;
  }
}
