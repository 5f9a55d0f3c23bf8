/*
 * Drives SelectList in a real browser by taps and keys, and checks what a user or the owning
 * component notices: the focus, the chosen values, the look of the button and the callbacks.
 * Before each test a fresh home page becomes the active one, `show` puts a list into its `main`,
 * and the page is removed afterwards. Popup or page follows from the options and the height of the
 * window, so the short and the long fixture decide which path a test takes.
 */
import axe from 'axe-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setPageOpener } from './index';
import { loadMask } from './LoadMask';
import { markup } from './Markup';
import { pages } from './Pages';
import { SelectList, type SelectListSettings } from './SelectList';

/**
 * Four options and two headings make 4 × 48 + 2 × 36 = 264, so the list is a popup in a window at
 * least 440 pixels high. The disabled row leaves three that can take the focus.
 */
const services = [
  {
    label: 'General',
    options: [
      { value: 1, label: 'Cardiology' },
      { value: 2, label: 'Neurology' },
    ],
  },
  { label: "St. Mary's", options: [{ value: 3, label: 'Nephrology' }] },
  { value: 0, label: 'Loading...', disabled: true },
];
/**
 * 40 × 48 = 1920 is more than 60% of a window lower than 3200 pixels: this list opens as a page.
 */
const many = Array.from({ length: 40 }, (_, value) => ({ value, label: `Team ${value}` }));

let home: HTMLElement;

function show(settings: Partial<SelectListSettings<number>>): SelectList<number> {
  const list = new SelectList({ label: 'Service:', options: services, ...settings });
  home.querySelector('main')?.append(list.element);
  return list;
}

/**
 * Waits for the animations first, since axe judges contrast by the colours of the moment. The
 * rule's id and the first element at fault make a failed `toEqual([])` readable.
 */
async function faults(): Promise<string[]> {
  await Promise.all(document.getAnimations().map(animation => animation.finished));
  const { violations } = await axe.run(document.body, { rules: { region: { enabled: false } } });
  return violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`);
}

beforeEach(() => {
  home = markup`<div class="ui-page"><h1>Home</h1><main></main></div>`.toElement();
  pages.show(home, { transition: 'none' });
});

afterEach(() => home.remove());

test('one of several, chosen by touch or by keyboard alone', async () => {
  const onChange = vi.fn();
  const onClosed = vi.fn();
  const list = show({ onChange, onClosed, placeholder: 'Choose a service' });
  const button = page.getByRole('button', { name: 'Service: Choose a service' });

  const height = list.button.offsetHeight;
  await userEvent.click(button);
  expect(await faults()).toEqual([]);
  // `force` skips the wait for an enabled element. `_choose` ignores this row, so the list is
  // still open for the next tap.
  await userEvent.click(page.getByRole('option', { name: 'Loading...' }), { force: true });
  await userEvent.click(page.getByRole('option', { name: 'Neurology' }));
  expect(onChange.mock.calls).toEqual([[[2]]]);
  expect(onClosed.mock.calls).toEqual([[true, false]]);
  expect(list.button.offsetHeight).toBe(height);

  list.button.focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('option', { name: 'Neurology', selected: true })).toHaveFocus();
  await userEvent.keyboard('c');
  await expect.element(page.getByRole('option', { name: 'Cardiology' })).toHaveFocus();
  // The search starts at Cardiology: "n" goes on to Neurology, "ne" still fits it and stays, "nep"
  // moves on to Nephrology. The "c" typed just before is dropped, as no label begins with "cn".
  await userEvent.keyboard('nep');
  await expect.element(page.getByRole('option', { name: 'Nephrology' })).toHaveFocus();
  await userEvent.keyboard('{Home}{ArrowDown}{ArrowUp}{Enter}');
  expect(list.values).toEqual([1]);
  expect(list.button).toHaveFocus();

  onChange.mockClear();
  await userEvent.keyboard('{Enter}{Enter}');
  expect(onChange, 'the same one again').not.toHaveBeenCalled();

  await userEvent.keyboard('{ArrowDown}');
  expect(list.isOpen).toBe(true);
  await userEvent.keyboard('{Escape}');
  expect(onClosed).toHaveBeenLastCalledWith(false, false);
  expect(list.isOpen).toBe(false);

  list.disabled = true;
  // The browser may take the focus from a disabled button a little later, and the setter gives it
  // back only if the body has it by then.
  await expect.poll(() => document.activeElement).toBe(document.body);
  list.disabled = false;
  expect(list.button, 'its options have come').toHaveFocus();
});

test.each([
  ['a popup', services],
  ['a page', many],
])(
  'a choice in %s may cover the page while its work is under way; then the list has the focus again',
  async (_, options) => {
    // The mask comes up inside `onChange`, which runs after the list has closed; in the other
    // order it would meet a list that is still open.
    const list = show({ options, onChange: () => loadMask.show(home) });
    list.button.focus();
    await userEvent.keyboard('{Enter}{End}{ArrowUp}{Enter}');
    expect(pages.active).toBe(home);
    await expect.poll(() => loadMask.isShown).toBe(true);
    await Promise.all(home.getAnimations().map(animation => animation.finished));
    loadMask.hide(home);
    await expect.poll(() => document.activeElement).toBe(list.button);
  },
);

test('a label chooses its row alone, a box adds and removes its row', async () => {
  // Given out of order and with 99, which no option has: `values` follows the list and leaves 99
  // out.
  const list = show({ multiple: true, labelChoosesAlone: true, value: [3, 1, 99] });
  expect(list.values).toEqual([1, 3]);
  expect(list.text).toBe('Cardiology, Nephrology');
  await userEvent.click(list.button);
  expect(await faults()).toEqual([]);

  const box = page.getByRole('checkbox', { name: 'Neurology' });
  const { width, height } = box.element().closest('label')?.getBoundingClientRect() ?? new DOMRect();
  expect(Math.min(width, height)).toBeGreaterThanOrEqual(44);
  await userEvent.click(box);
  expect(list.values).toEqual([1, 2, 3]);
  // `exact`, because the button's own text, "Cardiology, Neurology, Nephrology", contains the word
  // too.
  await userEvent.click(page.getByText('Neurology', { exact: true }));
  expect(list.values).toEqual([2]);
  await expect.element(page.getByRole('checkbox', { name: 'Cardiology' })).not.toBeChecked();
  await userEvent.keyboard('{Home} ');
  expect(list.values).toEqual([1, 2]);

  // Takes away both chosen options while the list is open. The two boxes left are Nephrology and
  // the disabled row.
  list.options = services.slice(1);
  expect(list.values).toEqual([]);
  expect(page.getByRole('checkbox').elements()).toHaveLength(2);
  // The popup hangs on the body, not in `home`, so removing `home` would leave it open for the
  // next test.
  await userEvent.keyboard('{Escape}');
});

test('a long list is a page, closed by its own control, by Escape or by whoever keeps the page history', async () => {
  const onClosed = vi.fn();
  const list = show({ label: 'Team:', multiple: true, options: many, onClosed });
  await userEvent.click(list.button);
  await expect.element(page.getByRole('heading', { name: 'Team' })).toBeVisible();
  expect(await faults()).toEqual([]);
  await userEvent.click(page.getByText('Team 3', { exact: true }));
  await userEvent.click(page.getByRole('button', { name: 'Close' }));
  expect(pages.active).toBe(home);
  expect(onClosed.mock.calls).toEqual([[true, true]]);

  list.open();
  await userEvent.keyboard('{Escape}');
  expect(pages.active).toBe(home);

  let goBack = () => {};
  setPageOpener({
    open: (opened, closed) => {
      pages.show(opened);
      // Set anew at each opening, with that page and its `closed`; `close` below therefore looks
      // it up when called. `closed` has to run, or the list would not report `onClosed`.
      goBack = () => {
        pages.show(home);
        opened.remove();
        closed();
      };
    },
    close: () => goBack(),
  });
  list.open();
  goBack();
  // Close, Escape and now the way back, which did not go through `list.close()`.
  expect(onClosed).toHaveBeenCalledTimes(3);
  expect(list.isOpen).toBe(false);
  list.open();
  await userEvent.click(page.getByRole('button', { name: 'Close' }));
  expect(onClosed).toHaveBeenCalledTimes(4);
});

test('an option may have a colour, which the button takes over', async () => {
  const options = ['Stable', 'Watcher'].map((label, value) => ({
    value,
    label,
    className: `level-${value}`,
  }));
  // 0 is a real choice, not an empty one, so the button starts with `level-0`, which the next
  // choice must take off.
  const list = show({ label: 'Severity', options, value: 0 });
  await userEvent.click(list.button);
  const watcher = page.getByRole('option', { name: 'Watcher' });
  await expect.element(watcher).toHaveClass('level-1');
  await userEvent.click(watcher);
  expect([...list.button.classList].filter(name => name.startsWith('level'))).toEqual(['level-1']);
  list.values = [];
  expect(list.button.className).not.toContain('level');
});
