import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { type App, checkPage, openApp } from './support';

/** Opens the chart of a patient whose roles are all held by this provider. */
async function openChart(providerId: number): Promise<App> {
  const app = await openApp();
  for (const row of app.hospital.data.rows)
    if (row.patient_name.startsWith('ABERNALD')) {
      row.patient_name = "O'BRIEN, ADA";
      for (const role of row.roles) role.assign_parent_entity_id = providerId;
    }
  await signIn(app.page);
  await app.page.locator('.k7r-dm-patient-name', { hasText: "O'BRIEN" }).click();
  await app.page.getByRole('button', { name: 'Select a section' }).click();
  await app.page.getByRole('dialog').getByRole('button', { name: 'Team', exact: true }).click();
  return app;
}

/** In the chart's list of who cares for the patient. */
async function openContacts(page: Page, role: string): Promise<void> {
  await page.locator('.ui-active').getByRole('button', { name: role }).click();
}

const card = (page: Page, title: string | RegExp) =>
  page.locator('.ui-active details').filter({ has: page.locator('summary').getByText(title) });

test('a page goes to the provider or to the pager on whose card it was written', async () => {
  const { page, hospital } = await openChart(2001);
  await openContacts(page, 'Team Attending');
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
  await provider.getByLabel('Callback:').fill('(555) 123-4567 x12345');
  await provider.getByText('A callback number has 20 characters at most.').waitFor();
  await provider.getByLabel('Callback:').fill('555-0199');
  await provider.getByText('Urgent', { exact: true }).click();
  await provider.getByRole('button', { name: 'Send' }).click();
  await page.getByText('Your message has been sent successfully.').waitFor();
  await openContacts(page, 'Team Attending');
  await card(page, 'Spare pager').locator('summary').click();
  await card(page, 'Spare pager').getByText('has not yet been verified').waitFor();
  await card(page, 'Public').locator('summary').click();
  await checkPage(page, 'contact-devices');
  expect(await card(page, 'Public').locator('p').innerText()).toContain('\nFamily room <4E>: 555-0101\n');
  const pager = card(page, 'Team pager');
  await pager.locator('summary').click();
  await pager.getByLabel('No callback required.').check();
  await provider.getByLabel('Message:').fill('Please come');
  await pager.getByRole('button', { name: 'Send' }).click();
  const sent = page.getByRole('status').filter({ hasText: 'Message sent.' });
  await sent.getByRole('button', { name: 'Close' }).click();
  await page.getByText('You left the text page to Ashgrove, Lena "Please come"').waitFor();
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

test('who writes pages on two cards and sends none reads that both are lost', async () => {
  const { page } = await openChart(2001);
  await openContacts(page, 'Team Attending');
  await card(page, 'Ashgrove').getByLabel('Message:').fill('Please come');
  await card(page, 'Team pager').locator('summary').click();
  await card(page, 'Team pager').getByLabel('Message:').fill('K 6.8');
  await page.evaluate(() => window.daxelMobile?.goBack());
  const lost = page.getByRole('alert').filter({ hasText: 'You left the text page to' });
  await lost.filter({ hasText: 'Team pager 31-52 "K 6.8"' }).getByRole('button', { name: 'Close' }).click();
  await lost.filter({ hasText: 'Ashgrove, Lena "Please come"' }).waitFor();
});

test('a page that does not go out stays as it was written, and says what is wrong with it', async () => {
  const { page, hospital } = await openChart(2002);
  await openContacts(page, 'Primary Contact');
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
  // Who goes on without waiting can't send it a second time, nor write what would be lost.
  await page.evaluate(() => window.daxelMobile?.hideLoad());
  const cards = page.locator('.ui-active main');
  expect(await cards.evaluate(main => main.matches('[inert]'))).toBe(true);
  await page.evaluate(() => window.daxelMobile?.goBack());
  await page.getByRole('heading', { name: 'Care Team' }).waitFor();
  answer();
  const lost = page.getByText("To D'Orvelle, Marc: half a tab");
  await lost.waitFor();
  await page.evaluate(() => window.daxelMobile?.showNotification('Another patient', { timeout: 1 }));
  await lost.waitFor();
  expect(hospital.data.pages).toEqual([]);
});

test('a dialog that cannot load says so, and leaves the page as it was', async () => {
  const { page, hospital } = await openChart(2001);
  const lift = hospital.fail('/team/info/get', { refused: 'Closed', when: { team_id: 31 } });
  await openContacts(page, 'Team Attending');
  await page.getByText('Failed to retrieve team info.').click();
  lift();
  await openContacts(page, 'Team Attending');
  await page.getByRole('heading', { name: 'Contact Provider' }).waitFor();
});
