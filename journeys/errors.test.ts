import { expect, test } from 'vitest';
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
