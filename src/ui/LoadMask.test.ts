import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { announce } from './announce';
import { loadMask } from './LoadMask';
import { markup } from './Markup';
import { pages } from './Pages';
import './index';

let first: HTMLElement;
let second: HTMLElement;
const makePage = (name: string) =>
  markup`<div><main class="ui-content"><button>Send ${name}</button></main></div>`.toElement();

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  first = makePage('first');
  second = makePage('second');
  pages.show(first, { transition: 'none' });
});

afterEach(() => {
  vi.useRealTimers();
  pages.show(makePage('last'), { transition: 'none' });
  first.remove();
  second.remove();
});

test('a page stays covered until each of its masks is lifted', async () => {
  const button = screen.getByRole('button', { name: 'Send first' }).element() as HTMLElement;
  const sent = vi.fn();
  button.addEventListener('click', sent);
  button.focus();

  loadMask.show(first);
  loadMask.show(first);
  loadMask.hide(first);
  expect(first.getAttribute('load_mask_count')).toBe('1');
  expect(loadMask.isShown).toBe(true);
  await userEvent.keyboard('{Escape}{Escape}{Enter}');
  expect(loadMask.isShown).toBe(true);
  expect(sent).not.toHaveBeenCalled();

  loadMask.hide(first);
  loadMask.hide(first);
  expect(loadMask.count(first)).toBe(0);
  expect(loadMask.isShown).toBe(false);
  await userEvent.keyboard('{Enter}');
  expect(sent).toHaveBeenCalledOnce();
});

test('between two requests of one wait the page does not look free', async () => {
  const display = () => document.querySelector('.ui-load') ?? document.body;
  const opacity = () => getComputedStyle(display()).opacity;
  const start = performance.now();
  await expect.poll(() => performance.now() - start).toBeGreaterThan(100); // the test before has ended a wait
  loadMask.show(first);
  expect(opacity()).toBe('0'); // most answers come at once
  await Promise.all(
    display()
      .getAnimations()
      .map(({ finished }) => finished),
  );
  loadMask.hide(first);
  loadMask.show(first);
  expect(opacity()).toBe('1');
  loadMask.hide(first);
});

test('a mask belongs to its page', () => {
  loadMask.show(first);
  pages.show(second, { transition: 'none' });
  expect(loadMask.isShown).toBe(false);
  loadMask.show(second);
  loadMask.hide(first);
  expect(loadMask.isShown).toBe(true);
  loadMask.show(first);
  loadMask.hide(second);
  expect(loadMask.isShown).toBe(false);
  pages.show(first, { transition: 'none' });
  expect(loadMask.isShown).toBe(true);
});

test('after 15 seconds without news the user can go on', async () => {
  loadMask.show(first);
  vi.advanceTimersByTime(14_000);
  loadMask.show(first);
  vi.advanceTimersByTime(14_000);
  const notice = screen.getByRole('button', { name: 'This is taking longer' });
  expect(notice.query()).toBeNull();
  vi.advanceTimersByTime(1_000);
  await userEvent.click(notice);
  expect(loadMask.count(first)).toBe(1);
  await userEvent.click(notice);
  expect(loadMask.isShown).toBe(false);
});

test('a transfer shows how far it is, and can be ended when it says so', async () => {
  const onAbort = vi.fn();
  loadMask.show(first);
  loadMask.progress(40);
  expect(screen.getByRole('progressbar').element()).toHaveProperty('value', 40);
  expect(screen.getByRole('button', { name: 'Cancel' }).query()).toBeNull();
  loadMask.progress(60, onAbort);
  await userEvent.click(screen.getByRole('button', { name: 'Cancel' }));
  expect(onAbort).toHaveBeenCalledOnce();
  expect(loadMask.isShown).toBe(true);
});

test('what only a screen reader says does not darken the page', () => {
  loadMask.show(first);
  const display = document.querySelector('.ui-load');
  const ground = () => {
    for (const move of display?.getAnimations() ?? []) move.finish();
    return display && getComputedStyle(display).backgroundColor;
  };
  const before = ground();
  announce('4 of 4 digits');
  expect(ground()).toBe(before);
});
