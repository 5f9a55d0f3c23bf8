import { expect, test } from 'vitest';
import { signIn } from './signingIn';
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

test("what a gateway says of a failed request reaches the console without the session's key", async () => {
  const { page, hospital } = await openApp({ site: 'NEWER', phone: 'android' });
  const lines: string[] = [];
  page.on('console', message => lines.push(message.text()));
  const body = '<h1>Bad gateway</h1> POST /api?r=/device&session_id=70001&session_key=abc123';
  for (const resource of ['POST /device', '/log_hipaa', '/inbox/count/get', '/user/prefs/update'] as const)
    hospital.fail(resource, { status: 502, body });
  await signIn(page, 'NEWER');
  await expect.poll(() => lines.filter(line => line.includes('Bad gateway')).length).toBeGreaterThan(2);
  expect(lines.filter(line => line.includes('abc123'))).toEqual([]);
});
