import type { DAXELMobile } from '../app/DAXELMobile';
import { watch } from '../framework';
import { screenClass } from '../start';
import type { MessageCenterItem } from './records';

/** What the pages to read and to answer a message are given. */
export interface MessageData extends Omit<MessageCenterItem, 'encntr_class'> {
  encntr_id: number;
}

/** Without the kind of visit: where charts differ by it, a message opens the general one. */
export function messageOf({ encntr_class, ...item }: MessageCenterItem): MessageData {
  return { ...item, encntr_id: item.encounter_id };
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
