import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fields, issueOptions } from '../../demo/hospital/fields';
import { DMHandoffInputCheckList } from '../fields/DMHandoffInputCheckList';
import { DMHandoffInputHistoryList } from '../fields/DMHandoffInputHistoryList';
import { DMHandoffInputText } from '../fields/DMHandoffInputText';
import { DMHandoffDischargePlan } from '../plans/DMHandoffDischargePlan';
import { DMHandoffIssuePlanList } from '../plans/DMHandoffIssuePlanList';
import { DMHandoffMedsList } from '../plans/DMHandoffMedsList';
import { samplePlace } from '../testing/samplePlace';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';

test('who may not write can read notes, but change nothing, also in rows that are drawn later', async () => {
  const { app } = await signedInApp();
  const place = (title: string, options = {}) => ({ ...samplePlace(title, options), is_read_only: true });
  const list = await show(new DMHandoffInputCheckList(app, place('Checklist', fields.checklist)));
  await vi.waitFor(() => expect(list.jqDom.textContent).toContain('Strict output'));
  expect(list.field('input').disabled).toBe(true);
  list.field('[data-notes]').click();
  await list.whenReady();
  expect(list.field('textarea').readOnly).toBe(true);

  const written = await show(new DMHandoffInputHistoryList(app, samplePlace('History', fields.history)));
  await userEvent.fill(written.field('[placeholder]'), 'Asthma');
  await written.save();
  const history = await show(new DMHandoffInputHistoryList(app, place('History', fields.history)));
  expect(history.field<'button'>('[aria-label="Delete Asthma"]' as 'button').disabled).toBe(true);

  const meds = await show(new DMHandoffMedsList(app, place('Medications', { element_type_id: 420 })));
  for (const button of meds.jqDom.querySelectorAll<HTMLElement>('[data-notes][aria-expanded=false]'))
    button.click();
  await meds.whenReady();
  expect([...meds.jqDom.querySelectorAll('textarea')].every(({ readOnly }) => readOnly)).toBe(true);
});

test('a save ends with an answer, also when its page is left before it has loaded again', async () => {
  const { app, hospital } = await signedInApp();
  const text = await show(new DMHandoffInputText(app, samplePlace('Code Word', fields.codeWord)));
  await userEvent.fill(text.field('textarea'), 'Blue');
  const lift = await hospital.fail('/pt_data/input/update', { silent: true });
  const saving = text.save();
  text.destroy();
  await lift();
  await expect(saving).resolves.toBeUndefined();
});

test('issues that are edited right after a discard keep the edit', async () => {
  const { app, hospital } = await signedInApp();
  const list = await show(
    new DMHandoffIssuePlanList(app, samplePlace('Issues', fields.issues, issueOptions)),
  );
  await userEvent.fill(list.field('.k7r-dm-issue-new > textarea'), 'Pain');
  await userEvent.click(list.field('.k7r-dm-add'));
  list.flush();
  await list.save();
  const plan = () => list.field('textarea[name=plan]');
  await userEvent.fill(plan(), 'wrong');
  const lift = await hospital.fail('/pt_data/input/get', { silent: true });
  list.discard();
  list.flush();
  await userEvent.fill(plan(), 'right');
  const answered = list._fetchValue(); // after the one that the discard has asked for
  await lift();
  await answered;
  await list.whenReady();
  await expect.element(plan()).toHaveValue('right');
  expect(list.data.unsaved_changes).toBe(true);
});

test('a date can be typed on a keyboard, in a field that has one too; half a date is none', async () => {
  const { app } = await signedInApp();
  const date = await show(new DMHandoffInputText(app, samplePlace('Surgery', fields.surgeryDate)));
  date.field('input').focus();
  await userEvent.keyboard('03052024');
  expect(date.data.pending_change).toBe('03-05-2024');

  const plan = await show(new DMHandoffDischargePlan(app, samplePlace('Discharge Plan')));
  plan.field('input').focus();
  await userEvent.keyboard('03052031');
  expect(plan.data.pending_change.disch_date_date).toBe('03/05/2031');
  expect(plan.jqDom.textContent).toContain('03/05/2031');

  date.field('input').focus();
  await userEvent.keyboard('040720{Shift>}{Tab}{/Shift}');
  date.field('input').blur();
  expect(date.data.pending_change).toBe('04-07-2024');
  expect(date.field('input').value).toBe('2024-04-07');
});
