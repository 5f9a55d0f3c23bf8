import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { stroke } from '../testing/finger';
import { onTap, SwipeRows } from './index';
import { markup } from './Markup';

const names = ['ALPHA', 'BRAVO'];
let list: HTMLElement;
let rows: HTMLElement[];

beforeEach(() => {
  list = markup`<ul class="ui-list">${names.map(
    name => markup`
      <li class="ui-swipe-row">
        <div class="ui-swipe-buttons"><button>Chart of ${name}</button></div>
        <div class="ui-swipe-content ui-row"><b>${name}</b><button data-swipe="end" aria-label="Actions for ${name}">…</button></div>
        <div class="ui-swipe-buttons"><button>Plan ${name}</button><button>Remove ${name}</button></div>
      </li>`,
  )}</ul>`.toElement();
  document.body.append(list);
  rows = [...list.querySelectorAll<HTMLElement>('li')];
});

afterEach(() => list.remove());

test('a swipe uncovers the buttons of one row, and a tap beside them only closes it', async () => {
  const [alpha, bravo] = rows as [HTMLElement, HTMLElement];
  const opened = vi.fn();
  const tapped = vi.fn();
  const swipes = new SwipeRows(list, { onOpened: opened });
  onTap(list, tapped, { on: '.ui-swipe-content' });
  const remove = page.getByRole('button', { name: 'Remove ALPHA' });
  expect(remove.elements()).toHaveLength(0);

  await stroke(alpha, -120);
  await expect.element(remove).toBeVisible();
  await stroke(bravo, 100);
  await expect.element(page.getByRole('button', { name: 'Chart of BRAVO' })).toBeVisible();
  await expect.poll(() => remove.elements()).toHaveLength(0);
  expect(opened.mock.calls).toEqual([
    [alpha, 'end'],
    [bravo, 'start'],
  ]);

  const name = alpha.querySelector('b') as HTMLElement;
  await userEvent.click(name);
  expect(swipes.openRow).toBeNull();
  expect(tapped).not.toHaveBeenCalled();
  await userEvent.click(name);
  expect(tapped).toHaveBeenCalledOnce();
});

test.each([
  [320, '100%', 4],
  [320, '100%', 5],
  [360, '130%', 5],
  [320, '200%', 4],
  [390, '200%', 5],
])(
  'on a screen of %i pixels with text of %s, none of %i buttons lies beneath its row',
  async (width, size, count) => {
    const { innerWidth: before, innerHeight: height } = window;
    const root = document.documentElement;
    onTestFinished(async () => {
      root.style.fontSize = '';
      await page.viewport(before, height);
    });
    await page.viewport(width, height);
    root.style.fontSize = size;
    const words = ['QuickView', 'Accept', 'Forward', 'History', markup`Msg/Call<small>(Vendor)</small>`];
    const buttons = markup`<div class="ui-swipe-buttons">${words
      .slice(0, count)
      .map(word => markup`<button><ui-icon name="close"></ui-icon>${word}</button>`)}</div>`.toElement();
    const [row] = rows;
    row?.querySelector('.ui-swipe-buttons')?.replaceWith(buttons);
    row?.setAttribute('data-open', 'start');
    expect(buttons.scrollWidth).toBe(buttons.clientWidth);
  },
);

test('the buttons can be reached without swiping', async () => {
  const swipes = new SwipeRows(list);
  const removed = vi.fn();
  onTap(list, (_, button) => removed(button.textContent), { on: '.ui-swipe-buttons > button' });
  await userEvent.click(page.getByRole('button', { name: 'Actions for BRAVO' }));
  await expect.element(page.getByRole('button', { name: 'Plan BRAVO' })).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  expect(removed.mock.calls).toEqual([['Remove BRAVO']]);
  await userEvent.keyboard('{Escape}');
  expect(swipes.openRow).toBeNull();
  await expect.element(page.getByRole('button', { name: 'Actions for BRAVO' })).toHaveFocus();
  swipes.open(rows[0] as HTMLElement, 'end');
  const pressBack = () => document.body.dispatchEvent(new Event('backkey', { cancelable: true }));
  expect([pressBack(), swipes.openRow, pressBack()]).toEqual([false, null, true]);
  swipes.dispose();
  await stroke(rows[0] as HTMLElement, -120);
  expect(swipes.openRow).toBeNull();
});

test('up to five buttons show their whole words, and leave some of the row in sight', () => {
  const swipes = new SwipeRows(list);
  const labels = ['QuickView', 'Accept', 'Forward', 'History', 'Msg/Call'];
  for (const [index, row] of rows.entries()) {
    const [buttons] = row.children as unknown as HTMLElement[];
    buttons?.replaceChildren(
      ...labels.slice(index * 2).map(label => markup`<button>${label}</button>`.toElement()),
    );
    swipes.open(row, 'start');
    const words = document.createRange();
    for (const button of buttons?.children ?? []) {
      words.selectNodeContents(button);
      expect(button.getBoundingClientRect().width).toBeGreaterThanOrEqual(
        words.getBoundingClientRect().width,
      );
    }
    expect(buttons?.offsetWidth).toBeLessThan(innerWidth - 50);
  }
});

test('a list that was drawn anew leaves nothing of the older one behind', async () => {
  const draw = () => {
    const older = document.createElement('ul');
    new SwipeRows(older);
    return new WeakRef(older);
  };
  const older = draw();
  await cdp().send('HeapProfiler.collectGarbage');
  expect(older.deref()).toBeUndefined();
});
