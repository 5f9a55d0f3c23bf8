import { expect, onTestFinished, test } from 'vitest';
import { page as screen } from 'vitest/browser';
import { announce } from './announce';
import { markup } from './Markup';
import { pages } from './Pages';
import { openPopup } from './Popup';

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

test('what is told as a popup closes is heard all the same', async () => {
  const popup = openPopup(markup`<p>3 orders</p>`.toElement());
  announce('Sent');
  popup.close();
  await expect.element(screen.getByText('Sent')).toBeInTheDocument();
});
