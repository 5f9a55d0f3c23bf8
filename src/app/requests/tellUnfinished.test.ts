import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { Failure } from '../../../demo/hospital/types';
import { signedInApp } from '../../testing/signedInApp';
import { Entry } from './journal';
import { tellUnfinished } from './tellUnfinished';

test('what was begun is lost only when the tab in which it was begun has gone', async () => {
  localStorage.clear();
  const { app } = await signedInApp();
  app.loggedIn = true;
  const tab = document.createElement('iframe');
  const module = new URL('journal.ts', import.meta.url).href;
  tab.srcdoc = `<script type="module">
    import { Entry } from "${module}";
    new Entry('Chart', 6101).begin();
    new Entry('Message').begin();
    new Entry('Message', 6101).begin();
    new Entry('Sign-out', 6101, 'day').begin();
    new Entry('Sign-out', 6101, 'night').begin();
    new Entry('Sign-out', 6102, 'evening').begin();
  </script>`;
  document.body.append(tab);
  const tabs = async () => (await navigator.locks.query()).held?.length;
  await expect.poll(() => Object.values(localStorage).join()).toContain('6102');
  await expect.poll(tabs).toBe(2);
  await tellUnfinished(app);
  expect(document.querySelector('.ui-toast')).toBeNull();

  tab.remove();
  await expect.poll(tabs).toBe(1);
  await tellUnfinished(app);
  const lines = [
    'Chart: ABERNALD, ROSALIND',
    'Message: no patient; ABERNALD, ROSALIND',
    'Sign-out: ABERNALD, ROSALIND; BIRCHLEY, TOMAS',
  ];
  await expect.element(page.getByRole('alert')).toHaveTextContent(`It is lost:${lines.join('')}`);
});

test.each<[string, Failure]>([
  ['refuses the connection', { cut: true }],
  ['is silent', { silent: true }],
])(
  'what is lost is told soon where the hospital %s, and whose it was once it answers',
  async (_what, failure) => {
    const { app, hospital } = await signedInApp();
    new Entry('Sign-out', 6101, 'day').begin();
    const lift = await hospital.fail('/encounter/info/get', failure);
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    await tellUnfinished(app);
    await expect.element(page.getByRole('alert')).toHaveTextContent('Sign-out: Unknown patient');
    await lift();
    vi.advanceTimersByTime(10_000);
    vi.useRealTimers();
    await expect.element(page.getByRole('alert')).toHaveTextContent('Sign-out: ABERNALD, ROSALIND');
  },
);

test('a refusal is told again when another message has taken its place before it could be read', async () => {
  const { app } = await signedInApp();
  app.loggedIn = true;
  app.showNotification('Closed', { type: 'error' });
  const order = new Entry('Order', 6101, 'blood');
  order.begin();
  const read = order.tell();
  await new Promise(resolve => setTimeout(resolve, 100));
  app.showNotification('Saved');
  await read;
  await tellUnfinished(app);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Order: ABERNALD, ROSALIND');
});
