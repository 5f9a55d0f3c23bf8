import type { DAXELMobile } from '../app/DAXELMobile';
import { membersOf } from '../app/requests/reading';
import { watch } from '../framework';
import { screenClass } from '../start';
import type { MessageCenterItem } from './records';

const members = [
  'folder',
  'event_id',
  'person_id',
  'person_name',
  'task_id',
  'task_type',
  'task_activity',
  'notification_uid',
  'notification_type',
  'subject',
  'sender_id',
  'sender_name',
  'creation_dt_tm',
  'updated_dt_tm',
  'recipients',
  'message_detail',
] as const;

/** What the pages to read and to answer a message are given. */
export interface MessageData extends Pick<MessageCenterItem, (typeof members)[number]> {
  encntr_id: number;
}

export function messageOf(item: MessageCenterItem): MessageData {
  return { ...membersOf(item, members), encntr_id: item.encounter_id };
}

/** Opens the message, and the page to answer it when the user asks for that there. */
export function openMessageCenterViewer(app: DAXELMobile, message: MessageData): void {
  const Viewer = screenClass('DMMessageCenterViewer');
  const viewer = new Viewer(app, { ...message });
  app.openPage(viewer.render(), null, true);
  watch(viewer.data, changes => {
    if (changes.some(({ path, value }) => path === 'is_reply_action_selected' && value))
      openMessageCenterReply(app, message);
  });
}

export function openMessageCenterReply(app: DAXELMobile, message: MessageData): void {
  const ReplyDialog = screenClass('DMMessageCenterReplyDialog');
  app.openPage(new ReplyDialog(app, { ...message }).render(), null, true);
}
