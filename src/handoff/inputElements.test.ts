import dayjs from 'dayjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fields } from '../../demo/hospital/fields';
import { DMHandoffInputCheckbox } from '../fields/DMHandoffInputCheckbox';
import { DMHandoffInputCheckList } from '../fields/DMHandoffInputCheckList';
import { DMHandoffInputDropdown } from '../fields/DMHandoffInputDropdown';
import type { ComponentBase } from '../framework';
import { samplePlace } from '../testing/samplePlace';
import { signedInApp } from '../testing/signedInApp';

async function show<C extends ComponentBase>(component: C): Promise<C> {
  document.body.append(component.render());
  await component.whenReady();
  return component;
}

function control<T extends 'input' | 'select'>(component: { jqDom: HTMLElement }, tag: T) {
  const found = component.jqDom.querySelector<HTMLElementTagNameMap[T]>(tag);
  if (!found) throw new Error(`No ${tag} in ${component.jqDom.outerHTML}`);
  return found;
}

test('a tick is stored, told to the patient list, and no change when it is taken back', async () => {
  const { app, hospital } = await signedInApp();
  const told = vi.fn();
  app.mediator.add('test', { onOvernightFollowupUpdated: told });
  const place = samplePlace('Follow up', fields.followUp);
  const box = await show(new DMHandoffInputCheckbox(app, place));
  expect(control(box, 'input').checked).toBe(true); // as the patient list has it

  control(box, 'input').click();
  expect(box.data.unsaved_changes).toBe(true);
  control(box, 'input').click();
  expect(box.data.unsaved_changes).toBe(false);
  await box.save();
  expect(await hospital.received('/pt_data/input/update')).toEqual([]);

  control(box, 'input').click();
  await box.save();
  expect(box.data.unsaved_changes).toBe(false);
  expect(told).toHaveBeenCalledWith(5101, 0, fields.followUp.element_type_id);
  const again = await show(new DMHandoffInputCheckbox(app, place));
  expect(control(again, 'input').checked).toBe(false);
});

test('a choice that fails to be stored stays to be saved; one made meanwhile is sent next', async () => {
  const { app, hospital } = await signedInApp();
  const list = await show(new DMHandoffInputDropdown(app, samplePlace('Diet', fields.diet)));
  const choose = (text: string) => {
    const select = control(list, 'select');
    select.selectedIndex = [...select.options].findIndex(it => it.text === text);
    select.dispatchEvent(new Event('change'));
  };
  expect(control(list, 'select').value).toBe(''); // nothing looks chosen that nobody chose

  const lift = await hospital.fail('/pt_data/input/update', { cut: true });
  choose('Renal');
  await expect(list.save()).rejects.toThrow();
  expect(list.data.unsaved_changes).toBe(true);
  await lift();

  const answer = await hospital.fail('/pt_data/input/update', { silent: true });
  const saving = list.save();
  await expect.poll(() => hospital.received('/pt_data/input/update')).toHaveLength(2);
  choose('Cardiac');
  await answer();
  await saving;
  expect(list.data.unsaved_changes).toBe(true);
  expect(control(list, 'select').selectedOptions[0]?.text).toBe('Cardiac');
  await list.save();
  expect(list.data.unsaved_changes).toBe(false);
  const sent = await hospital.received('/pt_data/input/update');
  expect(sent.map(({ elements }) => elements[0]?.values)).toMatchObject([
    [{ value: 'Renal' }],
    [{ value: 'Renal' }],
    [{ value: 'Cardiac' }],
  ]);

  choose('Regular');
  list.discard();
  list.flush();
  expect(control(list, 'select').selectedOptions[0]?.text).toBe('Cardiac');
});

test.for([
  ['a lost connection', { cut: true }],
  [
    'an answer without the element',
    { status: 200, body: { status: 'OK', data: { k7r_data_out: { elements: [] } } } },
  ],
] as const)('%s is told in the place of the field, and to the page', async ([, failure]) => {
  const { app, hospital } = await signedInApp();
  await hospital.fail('/pt_data/input/get', failure);
  const box = await show(new DMHandoffInputCheckbox(app, samplePlace('Follow up', fields.followUp)));
  expect(box.data.api_error).toBe(true);
  expect(box.jqDom.textContent).toContain('Unable to load some patient data.');
  expect(box.jqDom.querySelector('input')).toBeNull();
  await box.save();
});

test('who may not write sees the value and changes nothing', async () => {
  const { app } = await signedInApp();
  const place = { ...samplePlace('Follow up', fields.followUp), is_read_only: true };
  const box = await show(new DMHandoffInputCheckbox(app, place));
  control(box, 'input').click();
  expect(box.data.unsaved_changes).toBe(false);
});

test('a checklist keeps its ticks when what is known of its options fails, and tells the page', async () => {
  const { app, hospital } = await signedInApp();
  const lift = await hospital.fail('/pt_data/quality_measures/get', { cut: true });
  const list = await show(new DMHandoffInputCheckList(app, samplePlace('Checklist', fields.checklist)));
  await vi.waitFor(() => expect(list.data.api_error).toBe(true));
  control(list, 'input').click();
  expect(list.data.unsaved_changes).toBe(true);
  control(list, 'input').click();
  expect(list.data.unsaved_changes).toBe(false);
  control(list, 'input').click();
  list.jqDom.querySelector<HTMLElement>('[data-notes]')?.click();
  await list.whenReady();
  const note = list.jqDom.querySelector('textarea');
  if (note) note.value = 'Out at 6 = ok';
  note?.dispatchEvent(new Event('input'));
  await expect.poll(() => list.jqDom.textContent).toContain('131 mmol/L'); // the last one
  expect(list.jqDom.textContent?.match(/Unable to load/g)).toHaveLength(3); // nothing would read as "none"
  await list.save();
  expect(list.data.api_error).toBe(true);
  await lift();

  const again = await show(new DMHandoffInputCheckList(app, samplePlace('Checklist', fields.checklist)));
  expect(control(again, 'input').checked).toBe(true);
  await vi.waitFor(() => expect(again.jqDom.textContent).toContain('Day 4 of 3 Strict output'));
  const [sent] = await hospital.received('/pt_data/input/update');
  expect(sent?.elements[0]?.values).toMatchObject([
    { value_checked_ind: 1, value: 'Out at 6 &#61; ok' },
    ...Array(6).fill({ value_checked_ind: 0, value: '' }),
  ]);
});

test('what is known of an option comes late, and moves no box under the finger', async () => {
  const { app, hospital } = await signedInApp();
  const lift = await hospital.fail('/pt_data/quality_measures/get', { silent: true });
  const list = await show(new DMHandoffInputCheckList(app, samplePlace('Checklist', fields.checklist)));
  const places = () => [...list.jqDom.querySelectorAll('input')].map(box => box.getBoundingClientRect().top);
  const before = places();
  expect(list.jqDom.textContent?.match(/Loading/g)).toHaveLength(6); // nothing would read as "none"
  await lift();
  await expect.poll(() => list.jqDom.textContent).toContain('131 mmol/L'); // the last one
  expect(list.jqDom.textContent).not.toContain('Loading');
  expect(places()).toEqual(before);
});

test('a restraint that has ended last night no longer stands without its day after midnight', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { app, hospital } = await signedInApp();
  const ended = {
    status: 'Discontinued',
    order_desc: 'Wrist',
    end_dt_tm: dayjs().format('MM/DD/YYYY 00:05:00'),
  };
  const body = { status: 'OK', data: { k7r_data_out: { active_cnt: 0, dc_cnt: 1, list: [ended] } } };
  await hospital.fail('/pt_data/quality_measures/get', { status: 200, body });
  const list = await show(new DMHandoffInputCheckList(app, samplePlace('Checklist', fields.checklist)));
  await expect.poll(() => list.jqDom.textContent).toContain('DC: Wrist 00:05');
  const day = dayjs().format('MM/DD');
  vi.setSystemTime(dayjs().add(1, 'day').startOf('day').toDate());
  vi.advanceTimersByTime(60_000);
  await expect.poll(() => list.jqDom.textContent).toContain(`DC: Wrist ${day} 00:05`);
});
