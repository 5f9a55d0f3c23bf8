import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults } from '../framework';
import { readWrittenDate } from '../records/dates';
import { onActions } from '../ui';
import template from './DMMessageCenterViewer.html?raw';
import { deleteMessage } from './deleteMessage';
import './folderPages.css';
import type { MessageData } from './messages';
import { noteText } from './noteText';
import { showPatient } from './showPatient';

interface MessageViewerData extends MessageData {
  /** The answer to who has opened the page: turns true when the user wants to reply, once the page has been left. */
  is_reply_action_selected: boolean;
}

const defaults: ComponentDefaults<DMMessageCenterViewer> = {
  templates: { k7r_tpl_dm_clinical_note_viewer_page: template },
  data: { is_reply_action_selected: false },
};

/** A message of the health record's message center, to read, answer and delete. */
export class DMMessageCenterViewer extends ComponentBase<MessageViewerData> {
  constructor(parent: DAXELMobile, data: MessageData) {
    super('DMMessageCenterViewer', defaults, parent, data);
    if (data.person_id) showPatient(this, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const page = this.renderTemplate('k7r_tpl_dm_clinical_note_viewer_page', this._buildDataOptionsTpl());
    const leave = () => this.parent.closePage(this.jqDom);
    onActions(page, {
      back: leave,
      reply: () => {
        leave();
        this.data.is_reply_action_selected = !this._data.is_reply_action_selected;
      },
      delete: async () => {
        const message = { ...this._data, patient_name: this._data.person_name };
        if (await deleteMessage(this, message)) leave();
      },
    });
    return page;
  }

  _buildDataOptionsTpl() {
    const { recipients, message_detail: detail, ...data } = this._data;
    return {
      ...data,
      addressees: recipients
        .filter(({ to_prsnl_id }) => to_prsnl_id !== detail.msg_sender_id)
        .map(({ to_prsnl_name }) => to_prsnl_name)
        .filter(Boolean),
      text: noteText(detail.msg_text),
      remind_on: this._dateOf(detail.msg_remind_dt_tm),
      due_on: this._dateOf(detail.msg_due_dt_tm),
    };
  }

  private _dateOf(text: string): string {
    const date = readWrittenDate(text);
    if (!date) return text || 'Not-Set';
    const written = dayjs(date).format('MM/DD/YY HH:mm');
    return this.parent.daxelMobileUtilities._parseAndFormatDateContent(written);
  }
}
