import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { toField } from '../fields/eventDates';
import { readDate } from '../records/dates';
import type { TaskDueOption } from '../records/records';
import { dueDateLabel, optionDueDate, optionLabel } from '../records/tasks';
import { markup, onTap, openPopup } from '../ui';

interface DueDateWish {
  /** The button that asks; the popup opens there. */
  at: Element;
  options: readonly TaskDueOption[];
  /** What is chosen, as "MM-DD-YYYY HH:mm:ss", or empty. */
  dueDate: string;
  /** A new task is not due in the past. */
  isNew?: boolean;
  isOverdue?: boolean;
  onChosen(dueDate: string): void;
}

/** Offers the site's due times, and any other day within a year. */
export function openDueDates(
  app: DAXELMobile,
  { at, options, dueDate, isNew = false, isOverdue = false, onChosen }: DueDateWish,
): void {
  const now = new Date();
  const offered = options
    .map(option => ({ value: optionDueDate(option, now), label: optionLabel(option, now) }))
    .filter(({ value }) => !isNew || (readDate(value) ?? now) > now);
  const isListed = offered.some(({ value }) => value === dueDate);
  const other = isListed || !dueDate ? '' : dueDateLabel(dueDate, [], now).slice(0, 10);
  const shown = (day: string) => app.daxelMobileUtilities._parseAndFormatDateContent(day) || 'Other...';
  const element = markup`
    <div class="k7r-dm-due-dates${isOverdue && ' k7r-dm-overdue'}">
      ${offered.map(
        ({ value, label }) =>
          markup`<button type="button" data-due="${value}" ${value === dueDate && markup`aria-current="true"`}>${label}</button>`,
      )}
      <span class="ui-input ui-date">
        <span>${shown(other)}</span>
        <input type="date" aria-label="Other day" value="${toField(other)}">
      </span>
    </div>`.toElement();
  /** A keyboard fills the field piece by piece: "1" may become "12". It counts when the user goes on. */
  let typed = '';
  let isTyping = false;
  const popup = openPopup(element, {
    at,
    menu: true,
    label: 'Due date',
    onClosed: () => typed && onChosen(typed),
  });
  const choose = (value: string) => {
    typed = '';
    popup.close();
    onChosen(value);
  };
  onTap(element, (_tap, { dataset }) => choose(dataset.due ?? ''), { on: '[data-due]' });
  const field = part(element, 'input', HTMLInputElement);
  field.addEventListener('keydown', ({ key }) => {
    isTyping = true;
    if (key === 'Escape') typed = '';
    if (key === 'Enter' && typed) choose(typed);
  });
  field.addEventListener('change', () => {
    const day = dayjs(field.value);
    const isNear = day.isValid() && Math.abs(day.diff(now, 'year', true)) <= 1;
    const value = isNear ? day.format('MM-DD-YYYY 00:00:00') : '';
    // An iPhone fills an empty field with today's date when its picker opens: the user has yet to choose.
    const isPreset = !other && !typed && day.isSame(now, 'day');
    if (value && !isTyping && !isPreset) {
      choose(value);
      return;
    }
    typed = value;
    part(element, '.ui-date > span', HTMLElement).textContent = shown(value.slice(0, 10) || other);
  });
}
