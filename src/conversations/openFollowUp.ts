import type { DAXELMobile } from '../app/DAXELMobile';
import { taskFor } from '../records/taskFor';
import { screenClass } from '../start';
import type { ConversationMessage, LastMessage } from './records';

/** Offers a task about a message, for the patient of the conversation. */
export function openFollowUp(
  app: DAXELMobile,
  encntr_id: number | null,
  { message, sender_display_name, ...sender }: LastMessage & Partial<ConversationMessage>,
): void {
  const lastName = sender.sender_last_name || (/^[^,]*(?=,)/.exec(sender_display_name)?.[0] ?? '');
  const AddTask = screenClass('DMAddTask');
  const task = { encntr_id, task_desc: taskFor(`${lastName}: ${message}`) };
  app.openPage(new AddTask(app, task).render(), null, true);
}
