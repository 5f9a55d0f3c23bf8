import type { DAXELMobile } from '../app/DAXELMobile';
import { dateOrText, fromField, toField } from './eventDates';

/**
 * Hands over each day that a date field takes, and an empty text when it is left without one. A keyboard fills it piece
 * by piece: on the way to 2024 there is a year 2, and no day at all.
 */
export function onDayPicked(field: HTMLInputElement, onPicked: (day: string) => void): void {
  let isTyping = false;
  let isPart = false;
  field.addEventListener('keydown', () => {
    isTyping = true;
  });
  field.addEventListener('change', () => {
    isPart = isTyping && field.value < '1000';
    if (!isPart) onPicked(field.value);
  });
  field.addEventListener('blur', () => {
    if (isPart) onPicked('');
    isTyping = false;
    isPart = false;
  });
}

interface PickDateOptions {
  /** Leaves the current year out. */
  short?: boolean;
  /** What stands in the place of an emptied field. */
  otherwise(): string;
  onPicked(date: string): void;
}

/** For `<span class="ui-date"><span>03/05/2024</span><input type="date"></span>`: hands over each date that is picked, as it is stored. */
export function pickDate(app: DAXELMobile, view: ParentNode, options: PickDateOptions): void {
  const field = view.querySelector<HTMLInputElement>('.ui-date > input');
  if (!field) return;
  onDayPicked(field, day => {
    const date = fromField(day) || options.otherwise();
    if (!day) field.value = toField(date);
    const text = field.previousElementSibling;
    if (text) text.textContent = dateOrText(app, date, options);
    options.onPicked(date);
  });
}
