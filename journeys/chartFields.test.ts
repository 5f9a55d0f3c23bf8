import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { fields } from '../demo/hospital/fields';
import { signIn } from './signingIn';
import { atRest, checkPage, openApp } from './support';

const shown = (page: Page) => page.locator('.ui-active');
const part = (page: Page, title: string) =>
  shown(page)
    .locator('section')
    .filter({ has: page.getByRole('heading', { name: title, exact: true }) });

async function openSection(page: Page, name: string): Promise<void> {
  await shown(page).getByRole('button', { name: 'Select a section' }).click();
  await page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
}

/** Nothing lies over it, neither header nor footer. */
function isInSight(element: Element): boolean {
  const { left, top, width, height } = element.getBoundingClientRect();
  return document.elementFromPoint(left + width / 2, top + height / 2) === element;
}

const pasted = `K = 5.1 & "stable" <i>x</i> Ärztin 👩‍⚕️\n${'Line of a long note. '.repeat(60)}`;

test('all fields of a chart are written in, saved at one tap, and stand as typed when it opens again', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  const open = () => page.locator('.k7r-dm-patient-name', { hasText: 'ABERNALD' }).first().click();
  await open();
  await openSection(page, 'Handoff');
  await part(page, 'Patient Summary').getByRole('textbox').fill(pasted);
  await part(page, 'Code Word').getByRole('textbox').fill('"Blue" = 1');
  await part(page, 'Diet').getByRole('combobox').selectOption('Renal');
  await part(page, 'Events').getByPlaceholder('Add new event...').fill('Fell at 3 am');
  await part(page, 'Events').getByRole('button', { name: 'Add event' }).click();
  await part(page, 'Notes').getByPlaceholder('Add new history row...').fill('Came by boat');
  await part(page, 'Notes').getByRole('button', { name: 'Add row' }).click();
  await part(page, 'Issues').getByPlaceholder('Add new issue...').fill('Sepsis');
  await part(page, 'Issues').getByRole('button', { name: 'Add issue' }).click();
  await part(page, 'Issues').getByLabel('Plan:').fill('Cultures & fluids');
  await checkPage(page, 'chart-fields');
  await page.setViewportSize({ width: 390, height: 3400 });
  await checkPage(page, 'chart-fields-long');
  await page.setViewportSize({ width: 390, height: 844 });

  await shown(page).getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('All changes saved successfully.').waitFor();
  expect(hospital.received('/pt_data/input/update')).toHaveLength(6);
  await shown(page).getByRole('button', { name: 'Back' }).click();
  await shown(page).getByRole('button', { name: 'Back' }).click();

  await open();
  await openSection(page, 'Handoff');
  const textIn = (title: string) => part(page, title).getByRole('textbox').first().inputValue();
  await expect.poll(() => textIn('Patient Summary')).toBe(pasted);
  expect(await textIn('Code Word')).toBe('"Blue" = 1');
  expect(await textIn('Events')).toBe('Fell at 3 am');
  await part(page, 'Issues').getByText('Sepsis').waitFor();
  expect(await part(page, 'Issues').getByLabel('Plan:').inputValue()).toBe('Cultures & fluids');

  await shown(page).getByRole('button', { name: 'Back' }).click();
  await openSection(page, 'Clinical');
  await part(page, 'Medications').waitFor();
  await page.setViewportSize({ width: 390, height: 3400 });
  await checkPage(page, 'chart-clinical-long');
});

test('who saves a text that a colleague has changed meanwhile reads both, and decides', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'ABERNALD' }).first().click();
  await openSection(page, 'Handoff');
  const field = part(page, 'Patient Summary').getByRole('textbox');
  await field.fill('Ask the son');
  for (const element of hospital.data.elements)
    if (element.element_type_id === fields.summary.element_type_id) element.value = 'LATEX ALLERGY';
  await shown(page).getByRole('button', { name: 'Back' }).click();
  await shown(page).getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('Somebody else has changed this meanwhile.').waitFor();
  await shown(page).getByRole('button', { name: 'Save Changes' }).click(); // on its way before anything could be read
  const theirs = part(page, 'Patient Summary').getByText('LATEX ALLERGY');
  await expect.poll(() => theirs.evaluate(isInSight)).toBe(true);
  expect(await field.inputValue()).toBe('Ask the son');
  await checkPage(page, 'chart-both-versions');
  await shown(page).getByRole('button', { name: 'Discard' }).click();
  await expect.poll(() => field.inputValue()).toBe('LATEX ALLERGY');
  expect(hospital.received('/pt_data/input/update')).toEqual([]);
});

test('of several texts that colleagues have changed none is written over before it was in sight', async () => {
  const { page, hospital } = await openApp();
  const severity = hospital.data.layout.find(({ header_title }) => header_title === 'Illness Severity');
  if (severity) severity.header_title = 'Patient Summary'; // two of a name
  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'LARKHURST' }).first().click();
  await openSection(page, 'Handoff');
  const mine = part(page, 'Patient Summary').getByRole('textbox');
  await expect.poll(() => mine.count()).toBe(2);
  await mine.first().fill('Ask the son');
  await mine.last().fill('Stable');
  for (const element of hospital.data.elements) {
    if (element.element_type_id === fields.summary.element_type_id) element.value = 'LATEX ALLERGY';
    if (element.element_type_id === fields.illness.element_type_id) element.value = 'WATCH HIS BREATHING';
  }
  await shown(page).getByRole('button', { name: 'Back' }).click();
  for (const theirs of ['LATEX ALLERGY', 'WATCH HIS BREATHING']) {
    await shown(page).getByRole('button', { name: 'Save Changes' }).click();
    await expect.poll(() => shown(page).getByText(theirs).evaluate(isInSight)).toBe(true);
    await page.waitForTimeout(1500); // a tap that comes sooner has read nothing
  }
  await shown(page).getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('All changes saved successfully.').waitFor();
});

test('the line that is written stays above the footer, however long the text is', async () => {
  const { page } = await openApp({ phone: 'android' });
  await signIn(page);
  await page.locator('.k7r-dm-patient-name', { hasText: 'GARROWBY' }).first().click();
  await openSection(page, 'Handoff');
  const footer = shown(page).locator('.ui-footer').first();
  for (const name of ['Patient Summary', 'Illness Severity']) {
    const field = shown(page).getByRole('textbox', { name });
    await field.click();
    for (let line = 0; line < 30; line++) await page.keyboard.press('Enter');
    await atRest(page);
    const [text, bar] = [await field.boundingBox(), await footer.boundingBox()];
    if (!text || !bar) throw new Error('Both are on screen');
    expect(text.y + text.height - bar.y).toBeLessThan(16); // its frame
  }
});
