import { type Asker, ask } from '../app/requests/ask';
import { membersOf } from '../app/requests/reading';
import { store } from '../app/requests/store';
import { isSameRecord } from '../records/records';
import { type ConversationRecord, patientIn, readConversation } from './records';
import type { OwnSetting } from './resources';

/**
 * Changes what a participant can of a conversation, and its record with it. When no answer has come, the record is as the
 * server has it by now. False, and the user has been told, when that is not as wanted.
 */
export async function changeOwnSetting(
  { parent, className }: Asker,
  conversation: ConversationRecord,
  setting: OwnSetting,
  action: string,
): Promise<boolean> {
  const { conversation_id } = conversation;
  const request = { conversation_id, user_id: parent.userId ?? undefined, ...setting };
  const patient = patientIn(conversation);
  const { isDone } = await store(
    { parent, className },
    'changeOwnSetting',
    '/conversation/user/update',
    request,
    {
      items: [
        { id: conversation_id, name: patient?.display_name ?? '', encntr_id: patient?.parent_entity_id },
      ],
      failed: `Failed to ${action}.`,
      look: async items => {
        const read = await ask(parent, '/conversation/read', { conversation_id, max_num_messages: 1 });
        const now = membersOf(readConversation(read), ['notify_on_reply_ind', 'dismissed_ind']);
        Object.assign(conversation, now);
        return isSameRecord(setting, now) ? items : [];
      },
    },
  );
  if (isDone) Object.assign(conversation, setting);
  return isDone;
}
