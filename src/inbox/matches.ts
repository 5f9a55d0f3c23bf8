import { searchable } from '../app/text/searchable';
import { type InboxItem, isConversation, isReminder } from '../inboxitems/items';
import { replyText } from '../messagecenter/replyText';
import { _convertAsciiToChar } from '../records/storedText';
import type { InboxFilter } from './resources';

/** Whether what the user has typed stands in an item: of an alert in its title, its first event or its patient's name. */
export function matchesSearch(item: InboxItem, text: string): boolean {
  if (!text) return true;
  const [event] = isReminder(item) ? item.events : [];
  const searched = isReminder(item)
    ? [
        item.reminder_title,
        ...(event ? [event.value, event.units, event.performed_dt_tm] : []),
        item.regarding.display_name,
      ]
    : valuesIn(item);
  const found = searchable(_convertAsciiToChar(searched.join(' ')));
  return [text, replyText(text)].some(it => found.includes(searchable(it))); // messages hold "H&H" as markup
}

function valuesIn(value: unknown): unknown[] {
  return typeof value === 'object' && value !== null ? Object.values(value).flatMap(valuesIn) : [value];
}

/** Whether a filter lets in what has just come. What is loaded the server has filtered. */
export function matchesFilter(item: InboxItem, filter: InboxFilter): boolean {
  if (isConversation(item)) return !filter || (filter === 'UNREAD' && item.unread_messages > 0);
  if (!isReminder(item)) return false;
  const isCritical = item.reminder_class === 'CRITICAL_RESULT';
  const tests: Record<InboxFilter, boolean> = {
    '': true,
    UNREAD: !item.read_ind,
    CRITICAL_RESULT: isCritical,
    CRITICAL_RESULT_UNREAD: isCritical && !item.read_ind,
    FOLLOW_UP: item.followup_tag_ind === 1,
  };
  return tests[filter];
}
