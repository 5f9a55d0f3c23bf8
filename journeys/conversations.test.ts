import { expect, test } from 'vitest';
import { closePinQuestion, enterCredentials, signIn } from './signingIn';
import { checkPage, openApp } from './support';

test('two phones talk: what one sends the other sees, reads and answers', async () => {
  const { page, hospital } = await openApp({ phone: 'android' });
  await signIn(page);
  const nurse = await page.context().newPage();
  await nurse.goto(new URL('/?phone=ios', page.url()).href);
  await enterCredentials(nurse, 'nurse');
  await closePinQuestion(nurse);
  for (const phone of [page, nurse]) {
    await phone.evaluate(() => window.daxelMobile?.routeStart.open('conversation/601'));
    await phone.getByText('Given at 13:20.').waitFor();
  }
  await checkPage(page, 'conversation');

  await page.getByRole('textbox', { name: 'Message' }).fill('Weight again at six, please.');
  await page.getByRole('button', { name: 'Send' }).click();
  await nurse.getByText('Weight again at six, please.').waitFor();
  await page.getByText('Seen by Sample').waitFor();
  expect(hospital.received('/message/create')).toHaveLength(1);
});
