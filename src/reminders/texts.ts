import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { readWrittenDate } from '../records/dates';
import { type Markup, markup } from '../ui';
import { mainEventOf } from './gravity';
import type { ReminderEvent, ReminderRecord } from './records';

/** A date of an alert as the site writes it; empty for what is none. */
export function dateOf(
  { daxelMobileUtilities }: DAXELMobile,
  written: string,
  form: 'MM/DD/YYYY' | 'MM/DD HH:mm',
): string {
  const date = readWrittenDate(written);
  return date ? daxelMobileUtilities._parseAndFormatDateContent(dayjs(date).format(form)) : '';
}

/** "6.8mmol/L", but "150 10^9/L": with its figures beside it the value would be another. */
export function withUnits({ value, units }: Pick<ReminderEvent, 'value' | 'units'>): string {
  return `${value}${/^\d/.test(units) ? ' ' : ''}${units}`;
}

/** For a message or a menu, which a report in words would push off the screen: there only its name stands. */
export function brief(desc: string, value: string): string {
  return value.length > 80 ? desc : `${desc} ${value}`.trim();
}

/** The result or note that an alert is about, else its title. */
export function aboutOf({ daxelMobileUtilities }: DAXELMobile, reminder: ReminderRecord): string {
  const event = mainEventOf(reminder);
  const { reminder_type, reminder_title } = reminder;
  if (!event || !['RESULT', 'NOTE'].includes(reminder_type)) return reminder_title;
  const value = reminder_type === 'RESULT' && ` ${withUnits(event)}`;
  return `${event.desc}${value || ''} ${daxelMobileUtilities._parseAndFormatDateContent(event.performed_dt_tm)}`;
}

export function subscriptionUpdated(how: 'muted' | 'unmuted'): Markup {
  return markup`<p><b><big>Subscription updated.</big></b></p><p>The subscription has been ${how} successfully.</p>`;
}

/** The user may look at another patient by now. */
export function named(patient: string, text: string): Markup {
  return markup`<p><b>${patient}</b></p><p>${text}</p>`;
}

/** No answer has come. */
export function maybeAdded(what: 'diagnosis' | 'problem' | 'order'): string {
  return `The ${what} may have been ${what === 'order' ? 'placed' : 'added'}. Please look in the patient's chart.`;
}
