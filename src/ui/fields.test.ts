import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { enhance } from './enhance';
import { growAreas } from './growAreas';
import './index';
import { type Markup, markup } from './Markup';

function show(content: Markup): HTMLElement {
  const form = markup`<form>${content}</form>`.toElement();
  enhance(form);
  document.body.append(form);
  enhance(form);
  return form;
}

afterEach(() => {
  document.querySelector('form')?.remove();
});

test('the clear button empties the field as if the user had, and shows only while there is text', async () => {
  const form = show(
    markup`<div class="ui-field"><label for="who">Search:</label><input id="who" class="ui-input" data-clearable></div>`,
  );
  const heard: string[] = [];
  for (const type of ['input', 'change'])
    form.addEventListener(type, event => heard.push(`${type} ${(event.target as HTMLInputElement).value}`));
  const clear = page.getByRole('button', { name: 'Clear' });
  expect(clear.elements()).toHaveLength(0);

  await userEvent.type(page.getByLabelText('Search:'), 'al');
  heard.length = 0;
  await userEvent.click(clear);
  expect(heard).toEqual(['change al', 'input ', 'change ']);
  await expect.element(page.getByLabelText('Search:')).toHaveFocus();
  expect(clear.elements()).toHaveLength(0);
});

test('a field for digits keeps nothing else, whoever listens', async () => {
  const form = show(
    markup`<input type="password" inputmode="numeric" maxlength="4" data-digits aria-label="PIN">`,
  );
  const pin = form.querySelector('input') as HTMLInputElement;
  const heard: string[] = [];
  pin.addEventListener('input', () => heard.push(pin.value));
  await userEvent.type(pin, '1a23');
  expect(heard).toEqual(['1', '1', '12', '123']);
  pin.setSelectionRange(1, 1);
  await userEvent.keyboard('x9');
  expect(pin.value).toBe('1923');
  await userEvent.fill(pin, '٤۵0'); // from Arabic and Persian keyboards
  expect(pin.value).toBe('450');
});

test.each([
  ['by itself', true],
  ['with our help', false],
])('a text area grows with its text %s, and that is no edit', async (_, supported) => {
  if (!supported) onTestFinished(growAreas());
  const sizing = supported ? '' : 'field-sizing: fixed';
  const form = show(markup`<textarea class="ui-input" style="${sizing}" data-growing></textarea>`);
  const area = form.querySelector('textarea') as HTMLTextAreaElement;
  const edited = vi.fn();
  area.addEventListener('change', edited);
  const before = area.offsetHeight;
  await userEvent.type(area, '1{Enter}2{Enter}3{Enter}4{Enter}5');
  expect(area.offsetHeight).toBeGreaterThan(before + 40);
  expect(area.scrollHeight).toBeLessThanOrEqual(area.clientHeight);
  expect(edited).not.toHaveBeenCalled();

  area.style.maxHeight = '100px';
  await userEvent.type(area, '{Enter}6');
  expect(area.offsetHeight).toBe(100);
  await userEvent.wheel(area, { direction: 'up', times: 5 });
  await expect.poll(() => area.scrollTop).toBe(0);
});

test('where we help, an area is high enough for its text when it is first seen, and that is no error of the page', async () => {
  onTestFinished(growAreas());
  const errors: string[] = [];
  const note = (event: ErrorEvent) => errors.push(event.message);
  addEventListener('error', note);
  const form = show(
    markup`<textarea class="ui-input" style="field-sizing: fixed" data-growing>${'A long line\n'.repeat(9)}</textarea>`,
  );
  const area = form.querySelector('textarea') as HTMLTextAreaElement;
  const nextFrame = () => new Promise(resolve => requestAnimationFrame(resolve));
  const isWhole = () => area.scrollHeight <= area.clientHeight;
  await nextFrame();
  expect(isWhole()).toBe(true);
  form.style.width = '80px';
  await expect.poll(isWhole).toBe(true);
  await nextFrame();
  removeEventListener('error', note);
  expect(errors).toEqual([]);
});

test.each(['100%', '200%'])('choices side by side stay within a phone, with text at %s', size => {
  const choices = ['Medically cleared', 'Not cleared', 'Barriers'].map(
    name => markup`<label class="ui-check"><input type="radio" name="status" checked>${name}</label>`,
  );
  const row = markup`<div class="ui-side-by-side">${choices}</div>`.toElement();
  row.style.width = '358px';
  document.documentElement.style.fontSize = size;
  document.body.append(row);
  const { right } = row.getBoundingClientRect();
  const ends = [...row.children].map(choice => choice.getBoundingClientRect().right);
  document.documentElement.style.fontSize = '';
  row.remove();
  expect(Math.max(...ends)).toBeLessThanOrEqual(right + 0.5);
});

test('what can only be read can be read, and looks unlike what can be written in', () => {
  const form = show(markup`
    <textarea class="ui-input"></textarea>
    <textarea class="ui-input" readonly></textarea>
    <div class="ui-input" contenteditable="false"></div>
    <span class="ui-input ui-date"><span>03-05-2024</span><input type="date" disabled></span>
    <select class="ui-input" disabled><option>Nothing by mouth</option></select>`);
  const [written, ...read] = [...form.children].map(field => getComputedStyle(field));
  for (const { borderColor, opacity } of read) {
    expect(borderColor).not.toBe(written?.borderColor);
    expect(opacity).toBe('1');
  }
});

test('a tap anywhere on the text of a date opens the date picker', async () => {
  const form = show(
    markup`<span class="ui-input ui-date"><span>03-05-2024</span><input type="date" aria-label="Due date"></span>`,
  );
  const frame = form.querySelector('.ui-date');
  const field = page.getByLabelText('Due date').element();
  for (const x of [4, (frame?.clientWidth ?? 0) / 2]) {
    await userEvent.click(frame ?? form, { position: { x, y: 10 } });
    await expect.poll(() => field.matches(':open')).toBe(true);
    await userEvent.keyboard('{Escape}');
    await expect.poll(() => field.matches(':open')).toBe(false);
  }
});

test('which of several is chosen, and what opens, can be seen in forced colours, too', async () => {
  const media = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });
  const choices = markup`
    <div><fieldset class="ui-choices"><input type="radio" checked></fieldset>
      <details class="ui-collapsible"><summary>Notify</summary></details></div>`.toElement();
  document.body.append(choices);
  onTestFinished(async () => {
    choices.remove();
    await media('');
  });
  await media('active');
  for (const control of choices.querySelectorAll('input, summary')) {
    expect(getComputedStyle(control, '::after').backgroundColor).not.toBe('rgb(255, 255, 255)');
  }
});
