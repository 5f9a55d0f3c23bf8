import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { isRefusal } from '../app/requests/ServerRefusal';
import { store } from '../app/requests/store';
import type { AnyComponent } from '../framework';
import { compactAge } from '../records/compactAge';
import { dialogPage, markup, onActions, pages } from '../ui';
import { changeOwnSetting } from './changeOwnSetting';
import { joinNames } from './joinNames';
import {
  type ConversationParticipant,
  type ConversationRecord,
  patientIn,
  readConversation,
} from './records';

/** Names of people are short where there are many. */
export function participantLine(participants: readonly ConversationParticipant[]): string {
  const isLong = participants.length > 2;
  return joinNames(
    participants.map(
      ({ parent_entity_name, display_name_short, display_name_full }) =>
        (isLong && parent_entity_name === 'PROVIDER' && display_name_short) || display_name_full,
    ),
  );
}

/** The dialog with what concerns a conversation as a whole. */
export class ConversationDetails {
  private _isChanging = false;
  private readonly _dialog: HTMLElement;

  constructor(
    private readonly _thread: AnyComponent,
    private readonly _conversation: ConversationRecord,
  ) {
    const { participants, notify_on_reply_ind } = _conversation;
    const patient = patientIn(_conversation);
    const [about] = _conversation.regarding;
    this._dialog = dialogPage(
      { title: 'Conversation Details' },
      markup`
        <div class="ui-group"><h2>Participants:</h2><p>${participantLine(participants)}</p></div>
        ${
          about &&
          markup`
            <div class="ui-group">
              <h2>Regarding:</h2>
              <p><b>${about.display_name}</b>${patient && ` (${patient.mrn}) - ${compactAge(patient.birth_date)} ${patient.gender.toLowerCase()}, ${patient.unit} ${patient.room}`}</p>
            </div>`
        }
        <div class="ui-group">
          <label class="ui-switch">Notify me of replies: <input type="checkbox" role="switch" ${notify_on_reply_ind === 1 && markup`checked`}></label>
        </div>
        ${this._hasUser(_conversation) && markup`<button type="button" class="ui-button ui-wide ui-danger" data-action="leave"><ui-icon name="leave"></ui-icon>Leave conversation</button>`}`,
    );
    const box = this._dialog.querySelector('input');
    box?.addEventListener('change', () => void this._notify(box));
    onActions(this._dialog, { leave: () => void this._leave() });
    this._app.showDialog(this._dialog);
  }

  private get _app(): DAXELMobile {
    return this._thread.parent;
  }

  /** One change at a time, until what is stored is what the last tap wants. When that fails, the switch goes back. */
  private async _notify(box: HTMLInputElement): Promise<void> {
    const conversation = this._conversation;
    if (this._isChanging) return;
    this._isChanging = true;
    while (box.checked !== (conversation.notify_on_reply_ind === 1)) {
      const notify_on_reply_ind = box.checked ? 1 : 0;
      const { conversation_id } = conversation;
      if (await changeOwnSetting(this._thread, conversation, { notify_on_reply_ind }, 'update settings'))
        this._app.mediator.broadcast('ConversationUpdate', [conversation_id, { notify_on_reply_ind }]);
      else box.checked = conversation.notify_on_reply_ind === 1;
    }
    this._isChanging = false;
  }

  /** As a person: a team can't be left here. */
  private _hasUser({ participants }: Pick<ConversationRecord, 'participants'>): boolean {
    return participants.some(
      it => it.parent_entity_name === 'PROVIDER' && it.parent_entity_id === this._app.userId,
    );
  }

  /** Nobody else can read it. */
  private async _isMember(conversation_id: number): Promise<boolean> {
    try {
      const read = await ask(this._app, '/conversation/read', { conversation_id, max_num_messages: 1 });
      return this._hasUser(readConversation(read));
    } catch (failure) {
      if (isRefusal(failure)) return false;
      throw failure;
    }
  }

  private async _leave(): Promise<void> {
    const app = this._app;
    const { conversation_id: id } = this._conversation;
    const request = {
      conversation_id: id,
      parent_entity_name: 'PROVIDER',
      parent_entity_id: app.userId ?? 0,
    };
    const resource = '/conversation/participant/delete';
    const saving = store(this._thread, 'openConversationDetails', resource, request, {
      items: [{ id, name: '' }],
      look: async items => ((await this._isMember(id)) ? [] : items),
    });
    const { isDone } = await app.coverWhile(saving, this._dialog);
    if (!isDone) {
      app.showNotification(
        markup`<p><b><big>An error occurred while removing you from the conversation.</big></b></p><p>Please verify your internet connection is active and try again.</p>${app.supportLines}`,
        { type: 'error' },
      );
      return;
    }
    app.mediator.broadcast('InboxSettingsChange');
    app.showNotification('You have been removed from the conversation.');
    // The thread may have been opened over a chart that is being written: no other page is left.
    app.closePage(this._thread.jqDom);
    if (pages.active === this._dialog) app.closePage(this._dialog);
  }
}
