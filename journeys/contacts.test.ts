import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { contactHandlers } from '../demo/hospital/contacts';
import type { ContactData } from '../src/contacts/contactCards';
import { signIn } from './signingIn';
import { type App, checkPage, openApp } from './support';

const patient = { person_id: 5101, encntr_id: 6101 };

/** Whom a role of this patient's team is held by, as the coverage tells it. */
function contactOf({ hospital }: App, roleId: number, providerId = 2001): ContactData {
  for (const row of hospital.data.rows)
    if (row.person_id === patient.person_id)
      for (const role of row.roles) role.assign_parent_entity_id = providerId;
  const coverage = contactHandlers['/team/coverage/get']({ ...patient, user_id: 1001 }, hospital);
  const team = coverage.teams[0];
  const role = team?.roles.find(({ role_id }) => role_id === roleId);
  if (!team || !role) throw new Error(`No role ${roleId}`);
  const takesPages = role.assign_text_paging_enabled ? 'YES' : 'NO';
  return {
    encounter: { ...patient, full_name: "O'BRIEN, ADA", last_name: "O'BRIEN" },
    provider: {
      person_id: role.assign_parent_entity_id,
      full_name: role.assign_name,
      pager: role.assign_pager_number,
      carrier: role.assign_pager_carrier,
      pager_verified: takesPages,
      paging_enabled: takesPages,
      addl_contact_info: role.assign_additional_contact_info,
    },
    role,
    team_id: team.sub_team_id,
  };
}

/** The care team's page, which opens the dialog, is still to come. */
async function openContacts(page: Page, data: ContactData): Promise<void> {
  await page.evaluate(data => {
    const { start } = Reflect.get(window, 'DAXEL');
    const Contacts = start.screenClass('DMContactProvider');
    void new Contacts(window.daxelMobile, data).open();
  }, data);
}

async function signedIn(): Promise<App> {
  const app = await openApp();
  await signIn(app.page);
  return app;
}

const card = (page: Page, title: string | RegExp) =>
  page.locator('.ui-active details').filter({ has: page.locator('summary').getByText(title) });

test('a page goes to the provider or to the pager on whose card it was written', async () => {
  const app = await signedIn();
  const { page, hospital } = app;
  await openContacts(page, contactOf(app, 52));
  await expect
    .poll(() => page.locator('.ui-active summary').allInnerTexts())
    .toEqual([
      'Pager - Ashgrove, Lena',
      'Hot Pager - Team pager 31-52',
      'Hot Pager - Spare pager 31-52',
      'Public Team Contacts',
    ]);
  const provider = card(page, 'Ashgrove');
  await checkPage(page, 'contact-provider');
  expect(await provider.getByLabel('Message:').inputValue()).toBe("Re: O'BRIEN - ");
  await provider.getByLabel('Message:').fill('BP 120/80, "stable" & <fine>');
  expect(await provider.getByRole('button', { name: 'Send' }).isDisabled()).toBe(true);
  await provider.getByLabel('Callback:').fill('555-0199');
  await provider.getByText('Urgent', { exact: true }).click();
  await provider.getByRole('button', { name: 'Send' }).click();
  await page.getByText('Your message has been sent successfully.').waitFor();
  await page.getByRole('heading', { name: 'Patients' }).waitFor();

  await openContacts(page, contactOf(app, 52));
  await card(page, 'Spare pager').locator('summary').click();
  await card(page, 'Spare pager').getByText('has not yet been verified').waitFor();
  await card(page, 'Public').locator('summary').click();
  await checkPage(page, 'contact-devices');
  expect(await card(page, 'Public').locator('p').innerText()).toContain('\nFamily room <4E>: 555-0101\n');
  const pager = card(page, 'Team pager');
  await pager.locator('summary').click();
  await pager.getByLabel('No callback required.').check();
  await pager.getByRole('button', { name: 'Send' }).click();
  await expect
    .poll(() => hospital.data.pages)
    .toEqual([
      {
        to: '5550002001@beeps.example',
        message: 'URGENT: BP 120/80, "stable" & <fine>',
        callback: '555-0199',
      },
      { to: '5553152000@beeps.example', message: "Re: O'BRIEN -", callback: '' },
    ]);
});

test('a page that does not go out stays as it was written, and says what is wrong with it', async () => {
  const app = await signedIn();
  const { page, hospital } = app;
  await openContacts(page, contactOf(app, 51, 2002));
  const message = page.getByLabel('Message:');
  await message.fill('1/2 tab');
  await page.getByLabel('No callback required.').check();
  await page.getByRole('button', { name: 'Send' }).click();
  await page.getByText("This pager can't take these characters: /").waitFor();
  await checkPage(page, 'contact-not-sent');
  expect(await message.inputValue()).toBe('1/2 tab');

  await message.fill('half a tab');
  const answer = hospital.fail('/pt_list/text_page/send', { refused: 'No mail', silent: true });
  await page.getByRole('button', { name: 'Send' }).click();
  await expect.poll(() => hospital.received('/pt_list/text_page/send')).toHaveLength(1);
  await page.evaluate(() => window.daxelMobile?.goBack());
  await page.getByRole('heading', { name: 'Patients' }).waitFor();
  answer();
  await page.getByText("To D'Orvelle, Marc: half a tab").waitFor();
  expect(hospital.data.pages).toEqual([]);
});

test('a dialog that cannot load says so, and leaves the page as it was', async () => {
  const app = await signedIn();
  const { page, hospital } = app;
  hospital.fail('/team/info/get', { refused: 'Closed', when: { team_id: 31 } });
  await openContacts(page, contactOf(app, 52));
  await page.getByText('Failed to retrieve team info.').waitFor();
  await page.getByRole('button', { name: 'Search', exact: true }).click();
  await page.getByPlaceholder('Search patient list...').waitFor();
});
