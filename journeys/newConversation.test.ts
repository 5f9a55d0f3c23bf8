import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp } from './support';

const shown = (page: Page) => page.locator('.ui-active');
const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name, exact: true });

async function chooseAction(page: Page, patient: string, action: string): Promise<void> {
  await button(page, new RegExp(`^Actions for ${patient}`))
    .first()
    .click();
  await page.getByRole('dialog').getByRole('button', { name: action, exact: true }).click();
}

test('from the inbox a message is begun about a patient, or about none', async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  await button(page, 'Inbox').click();
  await button(page, 'New conversation').waitFor();
  await button(page, 'New conversation').click();
  await button(page, 'Send').click();
  await shown(page).getByText('Please include at least one participant.').waitFor();
  await checkPage(page, 'new-conversation-required');
  await shown(page).getByLabel('Not patient-specific.').check();
  await button(page, 'Choose recipients').click();
  await shown(page)
    .getByRole('checkbox', { name: /Kestrelby/ })
    .click();
  await button(page, 'Save').click();
  await shown(page).getByPlaceholder('Enter your message...').fill('Who is on call tonight?');
  await button(page, 'Send').click();
  await shown(page).getByText('Who is on call tonight?').waitFor();
  expect(hospital.received('/conversation/create')).toMatchObject([{ regarding: [] }]);
});

test("from a patient's row a message goes to the primary contact, a role and a service", async () => {
  const { page, hospital } = await openApp();
  await signIn(page);
  await chooseAction(page, 'ABERNALD', 'Message Ashgrove, Lena');
  await button(page, 'Remove ABERNALD, ROSALIND').waitFor();
  await shown(page)
    .getByText(/^\d+\s+Female\s+78y$/)
    .waitFor(); // she may have a namesake
  await button(page, 'Choose recipients').click();
  await shown(page)
    .getByRole('checkbox', { name: /Kestrelby/ })
    .waitFor();
  await checkPage(page, 'recipients-by-name');
  await button(page, 'Coverage').click();
  await shown(page).getByText('Coverage for ABERNALD, ROSALIND:').waitFor();
  await shown(page).getByRole('checkbox', { name: 'Night Coverage' }).first().click();
  await shown(page).getByRole('checkbox', { name: 'Cardiology' }).click();
  await checkPage(page, 'recipients-by-coverage');
  await button(page, 'Save').click();
  await shown(page).getByPlaceholder('Enter your message...').fill('Potassium 6.1, please call.');
  await checkPage(page, 'new-conversation');
  await button(page, 'Send').click();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  expect(await page.locator('[location_hash="inbox/create"]').count()).toBe(0);
  await expect
    .poll(() => hospital.received('/conversation/create'))
    .toMatchObject([
      {
        regarding: [{ parent_entity_name: 'ENCOUNTER', parent_entity_id: 6101 }],
        participants: [
          { parent_entity_name: 'PROVIDER', parent_entity_id: 2001 },
          { parent_entity_name: 'TEAM_ROLE', parent_entity_id: 3153 },
          { parent_entity_name: 'SERVICE', parent_entity_id: 23 },
          { parent_entity_name: 'PROVIDER', parent_entity_id: 1001 },
        ],
      },
    ]);
});

test('a primary contact whom no message would reach is shown with the other ways to reach them', async () => {
  const { page, hospital } = await openApp();
  for (const { patient_name, roles } of hospital.data.rows)
    for (const role of roles) if (patient_name.startsWith('ELVERSON')) role.assign_parent_entity_id = 0;
  const [day, night] = hospital.data.rows.filter(row => row.patient_name.startsWith('OAKENSHIRE'));
  for (const role of day?.roles ?? []) role.assign_parent_entity_id = 2001;
  for (const role of night?.roles ?? []) role.assign_parent_entity_id = 2004;
  await signIn(page);
  for (const entry of ['Message Marisanto, Paula', 'Message Primary Contact']) {
    await chooseAction(page, 'DELAVECHIA', entry);
    await page
      .getByRole('dialog', { name: 'Contact Provider' })
      .getByText('Pager - Marisanto, Paula')
      .waitFor();
    await button(page, 'Close').click();
  }
  // Who is listed for a part of a team, too, has another contact there.
  await chooseAction(page, 'OAKENSHIRE, WALTER, Medicine Gold - Nights', 'Message Primary Contact');
  await page.getByText('Pager - Marisanto, Paula').waitFor();
  await button(page, 'Close').click();
  for (const clinician of hospital.data.clinicians) clinician.messaging = true;
  await chooseAction(page, 'OAKENSHIRE, WALTER, Medicine Gold - Nights', 'Message Primary Contact');
  await button(page, 'Remove Medicine - Medicine Gold - Nights - Primary Contact').waitFor();
  await button(page, 'Back').click();
  // Nor does one that can't be looked up.
  hospital.fail('/user/prefs/get', { cut: true });
  await chooseAction(page, 'ABERNALD', 'Message Ashgrove, Lena');
  await page.getByText('Pager - Ashgrove, Lena').waitFor();
  await button(page, 'Close').click();
  await chooseAction(page, 'ELVERSON', 'Message Primary Contact');
  await page.getByText('No Provider Found.').waitFor();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
});
