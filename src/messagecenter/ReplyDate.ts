import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { part } from '../app/pages/part';
import { onDayPicked } from '../fields/pickDate';
import { markup } from '../ui';

/** When the recipients of a reply are reminded, or when it is due. */
export interface DateChoice {
  isOn: boolean;
  /** "MM/DD/YYYY" */
  day: string;
  time: string;
}

const form = 'MM/DD/YYYY';

export const noDate = (): DateChoice => ({ isOn: false, day: dayjs().format(form), time: '' });

/** As the server takes it: "MM/DD/YYYY HH:mm:ss", or nothing while it is switched off. */
export function writtenDate({ isOn, day, time }: DateChoice): string {
  return isOn ? `${day} ${time || '00:00'}:00` : '';
}

/** The controls of a date that can be switched on. They write into `choice`; `onSet` follows what was set, not the switch. */
export function replyDate(
  app: DAXELMobile,
  label: string,
  choice: DateChoice,
  onSet: () => void,
): HTMLElement {
  const times = { '- Not Set -': '', AM: '10:00', PM: '14:00' };
  const element = markup`
    <div class="k7r-dm-reply-date">
      <label class="ui-check"><input type="checkbox" ${choice.isOn && markup`checked`}> ${label}</label>
      <div ${!choice.isOn && markup`hidden`}>
        <span class="ui-input ui-date"><span></span><input type="date" aria-label="${label}, day"></span>
        <select class="ui-input" aria-label="${label}, time">
          ${Object.entries(times).map(([name, time]) => markup`<option value="${time}">${name}</option>`)}
        </select>
        <button type="button" class="ui-icon-button" aria-label="${label}: today, without a time"><ui-icon name="trash"></ui-icon></button>
      </div>
    </div>`.toElement();
  const isOn = part(element, '[type="checkbox"]', HTMLInputElement);
  const controls = part(element, 'div', HTMLElement);
  const day = part(element, '[type="date"]', HTMLInputElement);
  const time = part(element, 'select', HTMLSelectElement);
  const show = () => {
    controls.hidden = !choice.isOn;
    day.value = dayjs(choice.day).format('YYYY-MM-DD');
    const text = day.previousElementSibling;
    if (text) text.textContent = app.daxelMobileUtilities._parseAndFormatDateContent(choice.day);
    time.value = choice.time;
  };
  show();
  const set = (change: Partial<DateChoice>) => {
    Object.assign(choice, change);
    show();
    onSet();
  };
  isOn.addEventListener('change', () => {
    Object.assign(choice, noDate(), { isOn: isOn.checked });
    show();
  });
  onDayPicked(day, picked => set({ day: dayjs(picked || undefined).format(form) }));
  time.addEventListener('change', () => set({ time: time.value }));
  part(element, 'button', HTMLButtonElement).addEventListener('click', () =>
    set({ ...noDate(), isOn: true }),
  );
  return element;
}
