// A doctor's day with a nurse beside them: what one area leaves behind is where the next one goes on.
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { openPhones } from './openPhones';
import { atRest, swipe } from './support';

const shown = (phone: Page) => phone.locator('.ui-active');
const tap = (phone: Page, name: string | RegExp) =>
  shown(phone).getByRole('button', { name, exact: true }).first().click();
const answer = (phone: Page, name: string) =>
  phone.getByRole('dialog').getByRole('button', { name, exact: true }).click();
const toast = (phone: Page, text: string) => phone.locator('.ui-toast').getByText(text);

async function openSection(phone: Page, name: string): Promise<void> {
  await tap(phone, 'Select a section');
  await answer(phone, name);
}

async function chooseRecipient(phone: Page, name: string): Promise<void> {
  await tap(phone, 'Choose recipients');
  await shown(phone).getByLabel('Search for Provider:').fill(name);
  await phone.keyboard.press('Enter');
  await shown(phone).getByRole('checkbox', { name }).click();
  await tap(phone, 'Save');
}

test('a day on the ward, from the handoff to the log-out', async () => {
  const { page: doctor, nurse, hospital } = await openPhones();
  const summary = (phone: Page) => shown(phone).getByLabel('Patient Summary');
  const patient = shown(doctor).locator('li', { hasText: 'ABERNALD' }).first();

  // On the round the doctor writes the handoff, while the network is gone for a moment.
  await patient.locator('.k7r-dm-patient-name').click();
  await openSection(doctor, 'Handoff');
  await summary(doctor).fill('Watch the potassium');
  hospital.fail('/pt_data/input/update', { cut: true, times: 1 });
  await tap(doctor, 'Save Changes');
  await toast(doctor, 'may not have been saved').waitFor();
  await tap(doctor, 'Save Changes');
  await toast(doctor, 'All changes saved successfully.').waitFor();

  // The next potassium is to be told at once.
  await openSection(doctor, 'Clinical');
  const result = shown(doctor).locator('[data-event-cd]').filter({ hasText: '6.1' }).first();
  await result.scrollIntoViewIfNeeded();
  await result.click({ delay: 1200 });
  await answer(doctor, 'Open Subscribe Dialog');
  await shown(doctor).getByRole('heading', { name: 'ABERNALD' }).waitFor();
  await shown(doctor).getByLabel('All Potassium results').check();
  await tap(doctor, 'Update');
  await toast(doctor, 'The subscription was updated').waitFor();
  await tap(doctor, 'Back');
  await tap(doctor, 'Back');

  // A critical value goes to the nurse, who reads in the chart what the doctor has written.
  await tap(doctor, /^Inbox/);
  await tap(doctor, /Potassium 6.8/);
  await answer(doctor, 'Forward');
  await chooseRecipient(doctor, 'Nurse, Sample');
  await tap(doctor, 'Confirm');
  await answer(doctor, 'Close');
  await toast(nurse, 'New Result:').click();
  await answer(nurse, 'Open QuickView');
  await openSection(nurse, 'Handoff');
  await expect.poll(() => summary(nurse).inputValue()).toBe('Watch the potassium');

  // They talk about it, with a photo.
  await tap(doctor, 'New conversation');
  await tap(doctor, 'Choose patient');
  await tap(doctor, /^ABERNALD/);
  await chooseRecipient(doctor, 'Nurse, Sample');
  await tap(doctor, 'Take a photo');
  await doctor.locator('simulated-phone').getByRole('button', { name: 'Take a picture' }).click();
  await doctor.getByRole('textbox', { name: 'Message' }).fill('Is her ECG like this?');
  await tap(doctor, 'Send');
  await toast(nurse, 'Is her ECG like this?').click();
  await nurse.getByRole('textbox', { name: 'Message' }).fill('No, sinus rhythm.');
  await tap(nurse, 'Send');
  await shown(doctor).locator('li', { hasText: 'No, sinus rhythm.' }).waitFor();

  // Orders and notes are signed.
  await tap(doctor, /Orders$/);
  await shown(doctor).getByRole('checkbox', { name: 'Select ABERNALD' }).first().click();
  await tap(doctor, 'Co-sign');
  await answer(doctor, 'Confirm');
  await toast(doctor, 'successful').waitFor();
  await tap(doctor, /Documents$/);
  await tap(doctor, /Operative Report/);
  await shown(doctor).getByText('Event Id:').scrollIntoViewIfNeeded();
  await tap(doctor, 'Sign');
  await toast(doctor, 'Successfully signed document.').waitFor();

  // The patient goes to the next shift, and the phone back into the pocket.
  await tap(doctor, /^Pt List/);
  await patient.scrollIntoViewIfNeeded(); // a click in the footer moves the page
  await swipe(doctor, patient, 'right');
  await patient.getByRole('checkbox', { name: /^Select/ }).click();
  await tap(doctor, 'Sign-out');
  await tap(doctor, 'Primary Contact');
  await tap(doctor, /Kestrelby, Jun/);
  await toast(doctor, 'signed out').waitFor();
  await tap(doctor, 'Menu');
  await doctor.getByRole('button', { name: 'Log Out' }).click();
  await atRest(doctor);
  await answer(doctor, 'Log Out');
  await doctor.getByLabel('Password:').waitFor();
  expect(hospital.received('/pt_list/pt/update_provider')).toMatchObject([{ person_id: 5101 }]);
  expect(hospital.received('/message_center/order/cosign')).toHaveLength(1);
}, 60_000);
