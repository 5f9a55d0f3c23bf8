import { expect, onTestFinished, test, vi } from 'vitest';
import { tap } from '../testing/finger';
import { markup } from './Markup';
import './index';

test('who goes on tapping at the same place reaches what has come there', async () => {
  const box = markup`<div><button type="button">Close the message</button></div>`.toElement();
  document.body.append(box);
  onTestFinished(() => box.remove());
  const onTap = vi.fn();
  const next = markup`<button type="button">Close the search</button>`.toElement();
  next.addEventListener('click', onTap);
  box.querySelector('button')?.addEventListener('click', () => box.replaceChildren(next));
  const start = performance.now();
  while (onTap.mock.calls.length === 0 && performance.now() - start < 5000) {
    await tap(box.querySelector('button') ?? box);
    await new Promise(resolve => setTimeout(resolve, 100));
  }
  expect(onTap).toHaveBeenCalled();
});
