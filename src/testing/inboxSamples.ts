// For tests: what waits in an inbox, as the hospital sends it.

/** So many minutes before noon. */
export function minutes(ago: number): string {
  const date = new Date(2027, 0, 1, 12, -ago);
  const two = (part: number) => String(part).padStart(2, '0');
  return `${two(date.getMonth() + 1)}/${two(date.getDate())}/${date.getFullYear()} ${two(date.getHours())}:${two(date.getMinutes())}:00`;
}

/** It came as many minutes ago as its id says. */
export const alert = (id: number, more: object = {}) => ({
  reminder_id: id,
  reminder_dt_tm: minutes(id),
  reminder_type: 'GENERAL_ALERT',
  reminder_title: `Alert ${id}`,
  read_ind: 0,
  regarding: { display_name: 'BIRCHLEY, TOMAS' },
  ...more,
});

export const conversation = (id: number, ago: number) => ({
  conversation_id: id,
  unread_messages: 1,
  last_message: {
    message_id: id * 10,
    sent_dt_tm: minutes(ago),
    message: `Message ${id}`,
    sender_prsnl_id: 2001,
  },
});

export const range = (from: number, count: number) =>
  Array.from({ length: count }, (_, index) => from + index);

/** Of alerts 1 to `count` the next ones after the last that the app has. */
export const alertsAfter = (last: unknown, count: number, size = 50) =>
  range(Number(last ?? 0) + 1, size)
    .filter(id => id <= count)
    .map(id => alert(id, { notifications: [{ notification_id: 500 + id }] }));

/** What the rows on screen tell, in their order. */
export const shown = () =>
  [...document.querySelectorAll('.ui-active .k7r-dm-inbox-row')].map(
    row => /(Alert|Message|Order|Note|Result) \d+/.exec(row.textContent ?? '')?.[0] ?? '',
  );
