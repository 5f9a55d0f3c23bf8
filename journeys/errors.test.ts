import { expect, test } from 'vitest';
import { closePinQuestion, enterCredentials, registerSite } from './signingIn';
import { openApp } from './support';

test('an uncaught error reaches the monitoring agent without the data it quotes', async () => {
  const { page, errors } = await openApp();
  await page.evaluate(() => {
    const notices: object[] = [];
    window.DAXELMonitoring = {
      noticeError: (error, attributes) => notices.push({ text: error.message, ...attributes }),
      setCustomAttribute() {},
      addTraceEvent() {},
    };
    Object.assign(window, { notices });
    setTimeout(() => JSON.parse('Smith, Anna'));
    Promise.reject({ code: 3, message: 'POST /proxy?session_key=abc123 failed' });
  });
  const notices = () => page.evaluate<object[]>('notices');
  await expect.poll(async () => (await notices()).length).toBe(2);
  expect(JSON.stringify(await notices())).not.toMatch(/Smith|abc123/);
  expect(await notices()).toContainEqual(
    expect.objectContaining({
      text: 'An OTHER_ERROR has occurred. Error message: POST /proxy?… failed',
      DM_ERROR_MESSAGE: 'POST /proxy?… failed',
      DM_ERROR_TYPE: 'OTHER_ERROR',
    }),
  );
  expect(errors.splice(0)).toHaveLength(2);
});

test.each([
  ['DEMO', { refused: 'Record of CALDERWICK (MRN 4711) is locked' }, 'refused'],
  ['NEWER', { status: 502, body: 'CALDERWICK POST /api?session_key=abc123' }, 'HTTP 502'],
] as const)('at %s the words of a refusal reach neither console nor monitoring', async (site, how, kind) => {
  const { page, hospital } = await openApp({ site, phone: 'android' });
  const lines: string[] = [];
  page.on('console', message => lines.push(message.text()));
  await page.evaluate(() => {
    window.DAXELMonitoring = {
      noticeError: (error, attributes) => console.log('Notice:', error.message, JSON.stringify(attributes)),
      setCustomAttribute() {},
      addTraceEvent() {},
    };
  });
  for (const resource of ['/team/info/get', '/log_hipaa', '/inbox/count/get', '/user/prefs/update'] as const)
    hospital.fail(resource, how);
  await registerSite(page, site);
  await enterCredentials(page);
  await closePinQuestion(page);
  await page.getByRole('button', { name: 'Log out' }).waitFor();
  await expect.poll(() => lines.filter(line => line.includes(kind)).length).toBeGreaterThan(2);
  expect(lines.join()).toContain(`Notice: API request failed: /team/info/get`);
  expect(lines.filter(line => /CALDERWICK|abc123/.test(line))).toEqual([]);
});
