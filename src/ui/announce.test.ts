import { expect, onTestFinished, test } from 'vitest';
import { announce } from './announce';
import { markup } from './Markup';
import { pages } from './Pages';

test('what a screen reader was told at work can be heard no more on a sign-in page', async () => {
  const [work, signIn] = [markup`<div></div>`, markup`<div data-outside></div>`].map(it => it.toElement());
  if (!work || !signIn) throw new Error('No pages');
  onTestFinished(() => {
    for (const page of [work, signIn]) page.remove();
  });
  document.body.append(work, signIn);
  pages.show(work, { transition: 'none' });
  announce('Nurse, Sample: BIRCHLEY has a fever');
  await expect.poll(() => document.body.textContent).toContain('BIRCHLEY');
  pages.show(signIn, { transition: 'forward' });
  expect(document.body.textContent).not.toContain('BIRCHLEY');
});
