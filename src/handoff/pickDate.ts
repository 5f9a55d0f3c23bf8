import type { DAXELMobile } from '../app/DAXELMobile';
import { fromField, shownDate, toField } from './eventDates';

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
  field?.addEventListener('change', () => {
    const date = fromField(field.value) || options.otherwise();
    field.value = toField(date);
    const text = field.previousElementSibling;
    if (text) text.textContent = date && shownDate(app, date, options);
    options.onPicked(date);
  });
}
