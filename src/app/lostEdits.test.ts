import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { signedInApp } from '../testing/signedInApp';
import { tellLostEdits } from './lostEdits';

test('edits are lost only when the tab in which they were made has gone', async () => {
  localStorage.clear();
  const { app } = await signedInApp();
  app.loggedIn = true;
  const tab = document.createElement('iframe');
  const module = new URL('lostEdits.ts', import.meta.url).href;
  tab.srcdoc = `<script type="module">
    import { noteEdits } from "${module}";
    noteEdits(6101, true);
  </script>`;
  document.body.append(tab);
  await expect.poll(() => Object.values(localStorage)).toContain('6101');
  await tellLostEdits(app);
  expect(document.querySelector('.ui-toast')).toBeNull();

  tab.remove();
  await expect.poll(async () => (await navigator.locks.query()).held).toEqual([]);
  await tellLostEdits(app);
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent(/Your last changes are lost:\s*ABERNALD, ROSALIND/);
});
