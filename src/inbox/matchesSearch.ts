import { type InboxItem, isReminder } from './items';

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
  return searched.join(' ').toLowerCase().includes(text.toLowerCase());
}

function valuesIn(value: unknown): unknown[] {
  return typeof value === 'object' && value !== null ? Object.values(value).flatMap(valuesIn) : [value];
}
