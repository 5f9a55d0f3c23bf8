import type { ConversationRecord } from '../conversations/records';
import type { InboxCriteria } from '../inbox/criteria';
import type { MessageCenterItem } from '../messagecenter/records';
import { readWrittenDate } from '../records/dates';
import type { ReminderRecord, ReminderRegarding } from '../reminders/records';

/** What the inbox lists: alerts and conversations in the folder "notify", the health record's items in the others. */
export type InboxItem = ReminderRecord | ConversationRecord | MessageCenterItem;

export function isReminder(item: InboxItem): item is ReminderRecord {
  return 'reminder_id' in item;
}

export function isConversation(item: InboxItem): item is ConversationRecord {
  return 'conversation_id' in item;
}

/** A critical result leaves the inbox by its answer. */
export function isUnanswered(item: InboxItem): boolean {
  if (!isReminder(item) || item.reminder_class !== 'CRITICAL_RESULT') return false;
  return !item.acknowledged_ind && !item.rejected_ind;
}

/** Names an item within its folder, also in a record that was loaded later. */
export function itemKey(item: InboxItem): string {
  if (isReminder(item)) return `reminder-${item.reminder_id}`;
  if (isConversation(item)) return `conversation-${item.conversation_id}`;
  // The same order may wait twice, such as once to be discontinued.
  return item.order_id > 0 ? `order-${item.order_id}-${item.order_notification_id}` : `task-${item.task_id}`;
}

export function isSameItem(item: InboxItem, other: InboxItem | undefined): boolean {
  return other !== undefined && itemKey(item) === itemKey(other);
}

function timeOf(item: InboxItem): number {
  const text = isReminder(item)
    ? item.reminder_dt_tm
    : isConversation(item)
      ? item.last_message.sent_dt_tm
      : item.creation_dt_tm;
  return readWrittenDate(text)?.getTime() ?? 0;
}

export function compareByDate({ sort_direction }: Pick<InboxCriteria, 'sort_direction'>) {
  const sign = sort_direction === 'ASC' ? 1 : -1;
  return (item: InboxItem, other: InboxItem) => sign * (timeOf(item) - timeOf(other));
}

/** Whom an item is about; of somebody unknown, or of nobody, all members are empty. */
export interface ItemPatient
  extends Pick<
    ReminderRegarding,
    | 'last_name'
    | 'first_name'
    | 'gender'
    | 'age'
    | 'room'
    | 'unit'
    | 'encntr_id'
    | 'encntr_class'
    | 'encntr_type'
    | 'admit_dt_tm'
    | 'disch_dt_tm'
  > {
  /** null: only the encounter is known. */
  person_id: number | null;
}

/** "BIRCHLEY, TOMAS" */
export function nameOf({ last_name, first_name }: ItemPatient): string {
  return [last_name, first_name].filter(Boolean).join(', ');
}

/** What an item that is about nobody is called. */
export function subjectOf(item: InboxItem): string {
  if (isReminder(item)) return item.reminder_title;
  return isConversation(item) ? '' : item.subject;
}

const nobody = {
  age: '',
  encntr_class: '',
  encntr_type: '',
  admit_dt_tm: '',
  disch_dt_tm: undefined,
  person_id: null,
};

export function patientOf(item: InboxItem): ItemPatient {
  if (isReminder(item)) {
    const { regarding, person_name } = item;
    const encntr_id = regarding.encntr_id || regarding.parent_entity_id;
    return { ...regarding, ...namesOf(regarding, person_name || regarding.display_name), encntr_id };
  }
  if (isConversation(item)) {
    const about = item.regarding.find(it => it.parent_entity_name === 'ENCOUNTER');
    const { display_name = '', gender = '', room = '', unit = '', parent_entity_id = 0 } = about ?? {};
    return { ...nobody, ...namesOf({}, display_name), gender, room, unit, encntr_id: parent_entity_id };
  }
  const { gender, age, encntr_class, encntr_type, admit_dt_tm, disch_dt_tm } = item;
  return {
    ...namesOf(item, item.person_name),
    ...{ gender, age, encntr_class, encntr_type, admit_dt_tm, disch_dt_tm },
    person_id: item.person_id || null,
    encntr_id: item.encounter_id,
    room: item.loc_room,
    unit: item.loc_nurse_unit,
  };
}

/** What a record does not say comes from the whole name, "Van Dam, Eva". Who has only one name is not called by it twice. */
function namesOf({ last_name, first_name }: { last_name?: string; first_name?: string }, whole: string) {
  const comma = whole.indexOf(',');
  return {
    last_name: last_name || whole.slice(0, Math.max(comma, 0)).trimEnd(),
    first_name: first_name || (whole.trim() === last_name ? '' : whole.slice(comma + 1).trimStart()),
  };
}
