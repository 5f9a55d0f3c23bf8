import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page as screen, userEvent } from 'vitest/browser';
import { tap } from '../testing/finger';
import { dismissTopLayer } from './Layer';
import { loadMask } from './LoadMask';
import { markup } from './Markup';
import { pages } from './Pages';
import { closePopup, openPopup } from './Popup';
import { SelectList } from './SelectList';
import { showToast } from './Toast';
import './index';

let beneath: HTMLElement;
const tapped = vi.fn();
const message = (text: string) => markup`<p>${text}</p>`.toElement();
const popups = () => [...document.querySelectorAll('.ui-popup')].map(popup => popup.textContent);

/** A tap by position, whatever lies there. */
async function tapAt(x: number, y: number): Promise<void> {
  await userEvent.click(document.documentElement, { position: { x, y }, force: true });
}

beforeEach(() => {
  beneath = markup`<div><main class="ui-content"><button>Beneath</button></main></div>`.toElement();
  beneath.querySelector('button')?.addEventListener('click', tapped);
  beneath.style.height = '3000px';
  pages.show(beneath, { transition: 'none' });
});

afterEach(() => {
  vi.useRealTimers();
  closePopup();
  beneath.remove();
  tapped.mockReset();
});

test('a tap beside a popup closes it and reaches nothing beneath, which does not scroll either', async () => {
  const onClosed = vi.fn();
  const button = screen.getByRole('button', { name: 'Beneath' }).element() as HTMLElement;
  const { left, top } = button.getBoundingClientRect();
  button.focus();
  openPopup(message('Signed at 07:12'), { dim: true, onClosed });
  expect(getComputedStyle(document.documentElement).overflowY).toBe('hidden');

  await userEvent.click(screen.getByText('Signed at 07:12'));
  expect(popups()).toEqual(['Signed at 07:12']);
  await tapAt(left + 5, top + 5);
  expect(popups()).toEqual([]);
  expect(tapped).not.toHaveBeenCalled();
  expect(onClosed).toHaveBeenCalledOnce();
  expect(getComputedStyle(document.documentElement).overflowY).not.toBe('hidden');
  expect(document.activeElement).toBe(button);
});

test.each([
  ['popup', (content: HTMLElement) => void openPopup(content)],
  ['page', (content: HTMLElement) => pages.show(content)],
])('the second tap of a double one chooses nothing on a %s that has just come', async (_, open) => {
  const chosen = vi.fn();
  const content = markup`<div><button style="height: 300px">Sign out all</button></div>`.toElement();
  const button = content.querySelector('button') ?? content;
  button.addEventListener('click', chosen);
  open(content);
  const arrivals = document.getAnimations();
  for (const arrival of arrivals) arrival.pause(); // on a slow machine, too, the tap comes in time
  await tap(button);
  expect(chosen).not.toHaveBeenCalled();
  for (const arrival of arrivals) arrival.finish();
  await userEvent.click(button);
  expect(chosen).toHaveBeenCalledOnce();
  content.remove();
});

test('the second tap on what closes a popup does not reach what lies beneath', async () => {
  const button = screen.getByRole('button', { name: 'Beneath' }).element() as HTMLElement;
  button.style.cssText = 'position: fixed; inset: 0';
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  openPopup(markup`<p><button data-close>Descending</button></p>`.toElement());
  await userEvent.dblClick(screen.getByRole('button', { name: 'Descending' }));
  expect(popups()).toEqual([]);
  expect(tapped).not.toHaveBeenCalled();
  vi.advanceTimersByTime(300);
  await userEvent.click(button);
  expect(tapped).toHaveBeenCalledOnce();
});

test('the page answers again after each popup, also when the browser has cleared its memory meanwhile', async () => {
  for (let popup = 1; popup <= 3; popup++) {
    const { close } = openPopup(message('Signed at 07:12'));
    await cdp().send('HeapProfiler.collectGarbage');
    close();
    await userEvent.click(screen.getByRole('button', { name: 'Beneath' }));
    expect(tapped).toHaveBeenCalledTimes(popup);
  }
});

test("the phone's back key closes what lies on top, and leaves work under way alone", () => {
  openPopup(message('Signed at 07:12'));
  loadMask.show(beneath);
  expect(dismissTopLayer(), 'the page is not left either').toBe(true);
  expect(popups()).toHaveLength(1);
  loadMask.hide(beneath);
  expect(dismissTopLayer()).toBe(true);
  expect(popups()).toEqual([]);
  loadMask.show(beneath);
  expect(dismissTopLayer(), 'a page alone can be left').toBe(false);
  loadMask.hide(beneath);
});

test.each([
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['its close control', () => userEvent.click(screen.getByRole('button', { name: 'Close' }))],
  ['another popup', () => openPopup(message('Another'))],
  ['a page change', () => pages.show(message('Another page'))],
])('%s closes a popup', async (_, close) => {
  const onClosed = vi.fn();
  const element = markup`<div><button data-close aria-label="Close"></button>First</div>`.toElement();
  openPopup(element, { onClosed });
  await close();
  await expect.poll(() => onClosed.mock.calls.length).toBe(1);
  expect(popups()).not.toContain('First');
});

test('a popup may start work that covers the page, and close; then the focus is where it was before', async () => {
  const opener = beneath.querySelector('button');
  opener?.focus();
  const popup = openPopup(markup`<p><button>Confirm</button></p>`.toElement());
  screen
    .getByRole('button', { name: 'Confirm' })
    .element()
    .addEventListener('click', () => {
      loadMask.show(beneath);
      popup.close();
    });
  await userEvent.keyboard('{Tab}{Enter}');
  expect(loadMask.isShown).toBe(true);
  loadMask.hide(beneath);
  expect(document.activeElement).toBe(opener);
});

test('the arrow keys lead through a menu', async () => {
  openPopup(markup`<div><b>ALPHA</b><button>Chart</button><button>Tasks</button></div>`.toElement(), {
    menu: true,
  });
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(screen.getByRole('button', { name: 'Chart' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(screen.getByRole('button', { name: 'Tasks' })).toHaveFocus();
});

test('a popup opens beside the element it is for, inside the screen', async () => {
  const at = screen.getByRole('button', { name: 'Beneath' }).element();
  openPopup(message('More about this'), { at });
  const box = () => document.querySelector('.ui-popup')?.getBoundingClientRect() ?? new DOMRect();
  await expect.poll(() => Math.round(box().top - at.getBoundingClientRect().bottom)).toBe(8);
  expect(box().left).toBeGreaterThan(0);
});

test('a toast can be tapped over a popup, and outlives it', async () => {
  const onTap = vi.fn();
  openPopup(message('Question'));
  showToast('Failed to save', { kind: 'error', onTap });
  expect(screen.getByRole('alert').element().closest('dialog')).not.toBeNull();
  closePopup();
  await expect.element(screen.getByRole('alert')).toBeVisible();
  openPopup(message('Next question'));
  await userEvent.click(screen.getByText('Failed to save'));
  expect(onTap).toHaveBeenCalledOnce();
  expect(popups()).toEqual(['Next question']);
});

test('a list to choose from and a question open over a popup, which keeps what was written in it', async () => {
  const reasons = Array.from({ length: 40 }, (_, value) => ({ value, label: `Reason ${value}` }));
  const onClosed = vi.fn();
  const list = new SelectList<number>({ label: 'Reason', options: reasons });
  const form = markup`<div><h2>Refuse</h2><textarea aria-label="Comment"></textarea></div>`.toElement();
  form.append(list.element);
  openPopup(form, { onClosed });
  const comment = screen.getByRole('textbox', { name: 'Comment' });
  await userEvent.type(comment, 'Seen at noon');

  await userEvent.click(list.button);
  await userEvent.click(screen.getByRole('option', { name: 'Reason 30' }));
  expect(list.values).toEqual([30]);
  openPopup(markup`<p data-over>Sure?<button data-close>Yes</button></p>`.toElement());
  await userEvent.click(screen.getByRole('button', { name: 'Yes' }));
  await expect.element(comment).toBeVisible();
  await expect.element(comment).toHaveValue('Seen at noon');
  expect(onClosed).not.toHaveBeenCalled();

  list.open();
  const { close } = openPopup(message('Another'));
  expect([popups(), list.isOpen, onClosed.mock.calls.length]).toEqual([['Another'], false, 1]);
  close();
});

test('no entry of a menu is pressed beneath its way out, where a phone has a bar of its own', async () => {
  const { style } = document.documentElement;
  style.setProperty('--safe-bottom', '34px');
  onTestFinished(() => void style.removeProperty('--safe-bottom'));
  const popup = openPopup(
    markup`<div>${Array.from({ length: 40 }, (_, row) => markup`<button type="button">Entry ${row}</button>`)}</div>`.toElement(),
    { menu: true },
  );
  const lowest = () => document.elementFromPoint(100, innerHeight - 10)?.textContent;
  await expect.poll(lowest).toBe('Close');
  popup.close();
});

test.each([
  ['menu', { menu: true }],
  ['menu at its button', { menu: true, at: document.body }],
  ['popup at its button', { at: document.body }],
  ['popup', {}],
])('a %s that goes on below its edge does not go on sideways, too', async (_kind, options) => {
  const rows = Array.from({ length: 40 }, () => markup`<p>Ashgrove, Lena</p>`);
  const { close } = openPopup(markup`<div>${rows}</div>`.toElement(), options);
  const box = document.querySelector('.ui-popup') ?? document.body;
  await expect.poll(() => box.classList.contains('ui-goes-on')).toBe(true);
  expect(box.scrollWidth).toBe(box.clientWidth);
  close();
});

test('a popup whose buttons are further below than its edge shows that it goes on, too', async () => {
  const { close } = openPopup(
    markup`<div><p style="height: 3000px">Potassium 6.8</p><div class="ui-buttons" style="position: sticky; bottom: -9999px"><button>Acknowledge</button></div></div>`.toElement(),
  );
  const box = document.querySelector('.ui-popup') ?? document.body;
  await expect.poll(() => box.classList.contains('ui-goes-on')).toBe(true);
  const { bottom } = getComputedStyle(box, '::after');
  expect(Number.parseFloat(bottom)).toBeGreaterThan(-50);
  close();
});

test('a popup shows that it goes on below its edge, and a menu has a way out in sight', async () => {
  const long =
    markup`<div><p style="height: 3000px">Potassium 6.8</p><button>Acknowledge</button></div>`.toElement();
  const { close } = openPopup(long);
  const box = document.querySelector('.ui-popup');
  await expect.poll(() => box?.classList.contains('ui-goes-on')).toBe(true);
  box?.scrollTo(0, 9999);
  await expect.poll(() => box?.classList.contains('ui-goes-on')).toBe(false);
  close();
  openPopup(markup`<div><button>Dismiss</button></div>`.toElement(), { menu: true });
  await userEvent.click(screen.getByRole('button', { name: 'Close' }));
  expect(document.querySelector('.ui-popup')).toBeNull();
});
