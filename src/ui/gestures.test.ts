import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { press, stroke, tap } from '../testing/finger';
import { onActions, onDoubleTap, onDrag, onLongPress, onSwipe, onTap } from './gestures';
import { markup } from './Markup';

let list: HTMLElement;
let row: HTMLElement;

beforeEach(() => {
  list = markup`<ul style="padding:0">${['ALPHA', 'BRAVO', 'CHARLIE'].map(
    name =>
      markup`<li tabindex="0" style="height:80px">${name} <input type="checkbox" aria-label="${name}"></li>`,
  )}</ul>`.toElement();
  document.body.append(list);
  row = list.querySelectorAll('li')[1] as HTMLElement;
});

afterEach(() => {
  list.remove();
  scrollTo(0, 0);
});

test('a tap is a finger, a mouse or a key, once, and not one on a control inside', async () => {
  const tapped = vi.fn();
  const stop = onTap(list, (_, target) => tapped(target), { on: 'li' });
  await tap(row);
  expect(tapped.mock.calls).toEqual([[row]]);
  await userEvent.click(row);
  row.focus();
  await userEvent.keyboard('{Enter} ');
  expect(tapped).toHaveBeenCalledTimes(4);

  const box = row.querySelector('input') as HTMLInputElement;
  await userEvent.click(box);
  expect(box.checked).toBe(true);
  stop();
  await userEvent.click(row);
  expect(tapped).toHaveBeenCalledTimes(4);
});

test('a button does what its name says, also one that came later', async () => {
  const [save, leave] = [vi.fn(), vi.fn()];
  onActions(list, { save, leave });
  row.innerHTML = '<button data-action="save"><b>Save</b></button><button data-action="other">Other</button>';
  await userEvent.click(row.querySelector('b') as HTMLElement);
  await userEvent.click(row.querySelector('[data-action="other"]') as HTMLElement);
  expect([save.mock.calls.length, leave.mock.calls.length]).toEqual([1, 0]);

  const saveRow = vi.fn();
  onActions(row, { save: saveRow });
  await userEvent.click(row.querySelector('b') as HTMLElement);
  expect([saveRow.mock.calls.length, save.mock.calls.length]).toEqual([1, 1]);
});

test('two quick taps make a double tap, a third begins anew', async () => {
  const doubled = vi.fn();
  onDoubleTap(row, doubled);
  await userEvent.tripleClick(row);
  expect(doubled).toHaveBeenCalledOnce();
});

test('a long press shows that it holds, and no tap follows', async () => {
  const tapped = vi.fn();
  const pressed = vi.fn();
  const released = vi.fn();
  onTap(row, tapped);
  onLongPress(list, (_, target) => pressed(target), { on: 'li', after: 1000, whileHolding: () => released });

  const finger = await press(row);
  await expect.poll(() => pressed.mock.calls).toEqual([[row]]);
  expect(released).toHaveBeenCalledOnce();
  await finger.lift();
  expect(tapped).not.toHaveBeenCalled();

  await tap(row);
  await expect.poll(() => tapped.mock.calls.length).toBe(1);
  expect(pressed).toHaveBeenCalledOnce();
  await userEvent.click(row, { button: 'right' });
  expect(pressed).toHaveBeenCalledTimes(2);
});

test('the innermost element gets a swipe, and scrolling is none', async () => {
  const outer = vi.fn();
  const inner = vi.fn();
  const tapped = vi.fn();
  list.style.paddingBottom = '3000px';
  onSwipe(list, outer);
  const stop = onSwipe(row, inner);
  onTap(row, tapped);

  await stroke(row, -80);
  await stroke(row, 80, 10);
  await stroke(row, 25);
  expect(inner.mock.calls).toEqual([
    ['left', row],
    ['right', row],
  ]);
  expect(outer).not.toHaveBeenCalled();
  await stroke(row, -40, -200);
  await expect.poll(() => scrollY).toBeGreaterThan(50);
  expect(inner).toHaveBeenCalledTimes(2);
  stop();
  scrollTo(0, 0);
  await stroke(row, -80);
  expect(outer).toHaveBeenCalledOnce();
  expect(tapped).not.toHaveBeenCalled();
});

test('a drag can be refused at its start and at each step', async () => {
  const swiped = vi.fn();
  onSwipe(list, swiped);
  let allowed = true;
  const steps: string[] = [];
  onDrag(
    row,
    ({ phase, x }) => {
      steps.push(phase);
      if (phase === 'end') expect(x).toBeGreaterThanOrEqual(-50);
      return allowed && x >= -50;
    },
    { axis: 'x' },
  );
  await stroke(row, -100);
  expect([steps[0], steps.at(-1)]).toEqual(['start', 'end']);
  expect(swiped).not.toHaveBeenCalled();

  allowed = false;
  steps.length = 0;
  await stroke(row, -100);
  expect(steps).toEqual(['start']);
  expect(swiped).toHaveBeenCalledOnce();
});

test('a list whose rows are dragged by their grips scrolls under a finger anywhere else', async () => {
  const grip = markup`<b style="display: block; height: 40px">Grip</b>`.toElement();
  list.style.paddingBottom = '3000px';
  row.append(grip);
  const steps: string[] = [];
  onDrag(list, ({ phase, from }) => {
    steps.push(phase);
    return from === grip;
  });
  const finger = await press(grip);
  await finger.move(0, -200);
  await finger.lift();
  expect([steps[0], steps.at(-1), scrollY]).toEqual(['start', 'end', 0]);

  steps.length = 0;
  await stroke(list.querySelector('li') ?? list, 0, -200);
  await expect.poll(() => scrollY).toBeGreaterThan(50);
  expect(steps).toEqual(['start']);
  scrollTo(0, 0);
});
