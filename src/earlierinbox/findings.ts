import dayjs from 'dayjs';
import { wholeNumbers } from '../app/text/wholeNumbers';
import type { RowAction } from '../inboxitems/InboxRow';
import { readDate } from '../records/dates';
import { byGravity, normalcyOf } from '../reminders/gravity';
import { type ReminderRecord, subscriptionOf } from '../reminders/records';
import { withUnits } from '../reminders/texts';
import { withNormalcy } from '../results/normalcyMark';
import { closePopup, type Markup, markup, onActions } from '../ui';

/** What an alert is about, in the text of its row. */
export function findingsLine({ events: found, orders }: ReminderRecord): Markup[] {
  const events = byGravity(found, normalcyOf);
  const ofEvents = events.map(event => {
    const { desc, value, units, performed_dt_tm, performed_by } = event;
    if (events.length > 1)
      return markup`${withNormalcy(wholeNumbers(`${desc} ${withUnits(event)}`), normalcyOf(event))}  `;
    const result = value && withNormalcy(wholeNumbers(`${value} ${units}`), normalcyOf(event));
    return markup`${result}${on(performed_dt_tm)}${by(performed_by)}. `;
  });
  const ofOrders = orders.map(({ order_name, ordered_by, ordered_dt_tm }) => {
    const ordered = orders.length > 1 ? `${order_name} ordered` : 'Ordered';
    return markup`${ordered}${by(ordered_by)}${on(ordered_dt_tm)}. `;
  });
  return [...ofEvents, ...ofOrders];
}

/** The same in a popup: one finding with all that is known of it, or a list. */
export function findingsPopup(reminder: ReminderRecord, chart?: RowAction): HTMLElement {
  const { events, orders, reminder_title, regarding } = reminder;
  const id = subscriptionOf(reminder);
  const findings = [
    ...byGravity(events, normalcyOf).map(event => ({
      what: withNormalcy(`${event.desc} ${withUnits(event)}`, normalcyOf(event)),
      facts: { 'Resulted on:': shortDate(event.performed_dt_tm), 'Performed by:': event.performed_by },
    })),
    ...orders.map(({ order_name, ordered_dt_tm, ordered_by }) => ({
      what: markup`${order_name || reminder_title}`,
      facts: { 'Ordered on:': shortDate(ordered_dt_tm), 'Ordered by:': ordered_by },
    })),
  ];
  const [only, another] = findings;
  const line = ([name, text]: [string, string]) => text && markup`<b>${name}</b> ${text}<br>`;
  const popup = markup`
    <div class="k7r-dm-reminder-popup">
      <button type="button" class="ui-icon-button" data-close aria-label="Close"><ui-icon name="close"></ui-icon></button>
      <h3>${only && !another ? only.what : reminder_title}</h3>
      <p>${line(['Patient:', regarding.display_name])}${only && !another && Object.entries(only.facts).map(line)}</p>
      ${
        another &&
        markup`<ul class="k7r-dm-reminder-events">${findings.map(({ what, facts }) => markup`<li>${what}<br><small>${Object.entries(facts).map(line)}</small></li>`)}</ul>`
      }
      ${chart && markup`<div class="ui-buttons"><button type="button" class="ui-button" data-action="chart"><ui-icon name="quickview"></ui-icon>Open QuickView</button></div>`}
      ${id > 0 && markup`<p class="k7r-dm-reminder-id">Subscribe Id: ${id}</p>`}
    </div>`.toElement();
  onActions(popup, {
    chart: () => {
      closePopup();
      chart?.act();
    },
  });
  return popup;
}

// Either may be missing.
const on = (written: string) => shortDate(written) && ` on ${shortDate(written)}`;
const by = (name: string) => name && ` by ${name}`;

/** "Sep 21 18:33" */
function shortDate(written: string): string {
  const date = readDate(written);
  return date ? dayjs(date).format('MMM D HH:mm') : '';
}
