import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { MoreRows, type NextPage } from './MoreRows';

/** A list of rows, 100 px high each, that grows above or below. */
function openList(where: 'above' | 'below', load: (rows: number) => Promise<NextPage>) {
  const ended = new AbortController();
  const list = document.createElement('ul');
  const add = (count: number) => {
    for (let row = 0; row < count; row++) {
      const item = document.createElement('li');
      item.style.height = '100px';
      list.append(item);
    }
  };
  const own = (stop: () => void) => ended.signal.addEventListener('abort', stop);
  const more = new MoreRows({ own }, () => load(list.children.length));
  document.body.append(...(where === 'above' ? [more.element, list] : [list, more.element]));
  add(3);
  onTestFinished(() => {
    ended.abort();
    more.element.remove();
    list.remove();
  });
  return { more, list, add };
}

test('pages are asked for until the screen is full, and again when the reader comes near the end', async () => {
  const asked: number[] = [];
  const { more, list, add } = openList('below', async rows => {
    asked.push(rows);
    add(5);
    return rows > 20 ? 'all' : 'more';
  });
  more.start();
  await expect.poll(() => asked).toEqual([3, 8]);
  list.lastElementChild?.scrollIntoView();
  await expect.poll(() => asked.length).toBeGreaterThan(2);
  for (let step = 0; step < 6; step++) {
    more.element.scrollIntoView();
    await new Promise(requestAnimationFrame);
  }
  await expect.poll(() => asked).toEqual([3, 8, 13, 18, 23]);
});

test('a page that has failed is asked for again by a tap; a new list does not wait for the page of the old one', async () => {
  const answers: ((next: NextPage) => void)[] = [];
  const { more } = openList('above', () => new Promise(resolve => answers.push(resolve)));
  more.start();
  await expect.poll(() => answers.length).toBe(1);
  answers[0]?.('failed');
  await page.getByRole('button', { name: 'Try Again' }).click();
  expect(answers).toHaveLength(2);

  more.start();
  await expect.poll(() => answers.length).toBe(3);
  answers[1]?.('all');
  answers[2]?.('more');
  await expect.poll(() => answers.length).toBe(4);
});
