import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signIn } from './signingIn';
import { checkPage, openApp } from './support';

/** No screen shows this section yet. */
async function openSection() {
  const app = await openApp();
  await signIn(app.page);
  await app.page.evaluate(() => {
    const { start } = Reflect.get(window, 'DAXEL');
    const Section = start.screenClass('DMPersonalContactInformationSection');
    const page = document.createElement('div');
    page.className = 'ui-page';
    const content = document.createElement('main');
    content.className = 'ui-content';
    content.innerHTML = '<h1>Settings</h1>';
    content.append(new Section(window.daxelMobile).render());
    page.append(content);
    window.daxelMobile?.openPage(page, null, true);
  });
  await app.page.getByRole('heading', { name: 'Personal Contact Information:' }).waitFor();
  return app;
}

const button = (page: Page, name: string) =>
  page.locator('.ui-active').getByRole('button', { name, exact: true });

async function chooseCarrier(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'App / Provider / Carrier:' }).click();
  await page.getByRole('option', { name }).click();
}

test("a number becomes the user's own by the code that reaches it", async () => {
  const { page, hospital } = await openSection();
  const paging = page.getByRole('switch', { name: 'Allow text messaging / paging' });
  await paging.click();
  await page.getByText('You must select a carrier before enabling text paging').waitFor();
  expect(await paging.isChecked()).toBe(false);
  await chooseCarrier(page, 'Beeps');
  const number = page.getByLabel('Device Identifier / Number:');
  await number.fill('555');
  await page.getByText('10-digit pager/device number required for the carrier Beeps').waitFor();
  expect(await button(page, 'Save changes').isDisabled()).toBe(true);
  await number.fill('5550001001');
  await paging.click();
  await checkPage(page, 'personal-paging');
  await button(page, 'Save').click();
  await page.getByText('Message sent successfully').waitFor();

  const [arrived] = hospital.data.pages;
  expect(arrived?.to).toBe('5550001001@beeps.example');
  const code = arrived?.message.match(/[1-9]\d{4}/)?.[0] ?? '';
  const field = page.getByLabel('Verification number:');
  await field.pressSequentially('123');
  await page.getByText('Please enter the five digit verification number').waitFor();
  await field.fill(code === '12345' ? '54321' : '12345');
  await button(page, 'Verify').click();
  await page.getByText('The verification code you have entered does not match.').waitFor();
  await field.fill(code);
  await button(page, 'Verify').click();
  await page.getByText('The verification code has been successfully validated.').waitFor();
  await number.press('Tab');
  await button(page, 'Save changes').click();
  await page.getByText('Your changes were successfully saved.').waitFor();
  const saved = hospital.received('/user/prefs/update').filter(prefs => prefs.pager !== undefined);
  expect(
    saved.map(prefs => [prefs.pager, prefs.carrier, prefs.pager_verified, prefs.paging_enabled]),
  ).toEqual([
    ['5550001001', '@beeps.example', 'NO', 'YES'],
    ['5550001001', '@beeps.example', 'YES', 'YES'],
  ]);
  expect(hospital.data.pages).toHaveLength(1);

  // The code proves nothing of another number.
  await number.fill('5550001002');
  await paging.click();
  await field.fill(code);
  expect(await button(page, 'Verify').isDisabled()).toBe(true);
  await button(page, 'Save').click();
  await expect.poll(() => hospital.data.pages).toHaveLength(2);
});

test('a code that does not get through can be sent again, the newest number first being saved', async () => {
  const { page, hospital } = await openSection();
  await chooseCarrier(page, 'Beeps');
  await page.getByLabel('Device Identifier / Number:').fill('5550001001');
  await page.getByRole('switch').click();
  const lift = hospital.fail('POST /relay', { status: 500, body: '{"status":"OK"}' });
  await button(page, 'Resend').click();
  await page.getByText('An error occurred on the server using the WCTP protocol.').waitFor();
  expect(hospital.user(1001).prefs).toMatchObject({ pager: '5550001001', pager_verified: 'NO' });
  lift();
  await button(page, 'Resend').click();
  await page.getByText('Message sent successfully').waitFor();
  const { pager_verify_code } = hospital.user(1001).prefs;
  expect(hospital.data.pages).toMatchObject([
    { message: expect.stringContaining(String(pager_verify_code)) },
  ]);
});
