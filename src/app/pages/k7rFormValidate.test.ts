import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { markup } from '../../ui';
import { type FieldRequirements, k7rFormValidate } from './k7rFormValidate';

afterEach(() => document.body.replaceChildren());

function input(value = '', type = 'text', checked = false): HTMLInputElement {
  const element = markup`<input type="${type}" value="${value}">`.toElement() as HTMLInputElement;
  element.checked = checked;
  document.body.append(element);
  return element;
}

const ticked = { elmt: input('x', 'checkbox', true), desc: 'Unknown', reqs: { CHECKED: true } };
const digits = { LENGTH: 9, REGEX_REMOVE: '/\\D/g' };

test.each<[FieldRequirements, string[], string[]]>([
  [{}, ['', 'x'], []],
  [{ IS_A_NUMBER: 1 }, ['', ' ', '2.5', '-1'], ['x', '1 2']],
  [{ NOT_ZERO: 1 }, ['1', 'x'], ['', ' ', '0', '0.0', '00']],
  [{ NOT_NULL: 1 }, [' ', '0'], ['']],
  [digits, ['123-45-6789'], ['', '12345678']],
  [{ ...digits, CAN_BE_NULL: true }, ['', '123 456 789'], ['12']],
  [{ MIN_LENGTH: 3 }, ['abc', 'abcd'], ['', 'ab']],
  [
    { EMAIL: 1 },
    ['a.b@ward-3.example.org', '"a b"@x.org', 'a@[10.0.0.1]'],
    ['', 'a@b', 'a..b@x.org', 'a@b.c', 'a b@x.org'],
  ],
  [{ OR: ticked, NOT_NULL: 1 }, ['', 'x'], []],
  [{ NOT_NULL: 1, OR: { ...ticked, elmt: input('x', 'checkbox') } }, ['x'], ['']],
])('a field with the requirements %j', (reqs, valid, invalid) => {
  const isValid = (value: string) =>
    new k7rFormValidate(false).fnValidateField({ elmt: input(value), desc: '', reqs });
  expect(valid.filter(value => !isValid(value))).toEqual([]);
  expect(invalid.filter(isValid)).toEqual([]);
});

test('a radio group needs a chosen option that says something', () => {
  const group = (chosen?: string) => ['', 'a', 'b'].map(value => input(value, 'radio', value === chosen));
  const isValid = (elmt: HTMLInputElement[]) =>
    new k7rFormValidate(false).fnValidateField({ elmt, desc: '', reqs: { RADIO_NOT_NULL: 1 } });
  expect([group('a'), group(''), group(), []].map(isValid)).toEqual([true, false, false, true]);
});

test('an invalid form marks its fields, and a field under the pointer says what it needs', async () => {
  const form = new k7rFormValidate(true);
  const name = input();
  const phone = input('12');
  form.add(name, '<b>Name</b>', { NOT_NULL: 1 });
  form.add(phone, 'Phone', { MIN_LENGTH: 9, REQUIRED: false });
  form.add(null, 'Gone', { NOT_NULL: 1 });
  expect(form.isValid()).toBe(false);
  expect(document.querySelectorAll('.k7r_rnd_invalid_input_highlight')).toHaveLength(2);

  await userEvent.hover(phone);
  const message = () => document.querySelector('.k7r_rnd_invalid_input_hover');
  expect(message()?.textContent).toContain('at least 9 characters');
  await userEvent.hover(name);
  expect(document.querySelectorAll('.k7r_rnd_invalid_input_hover')).toHaveLength(1);
  expect(message()?.querySelector('strong')?.textContent).toBe('<b>Name</b>');
  await userEvent.unhover(name);
  expect(message()).toBeNull();

  form.highlightRequired();
  expect([name, phone].map(field => field.classList.contains('k7r_rnd_required_input'))).toEqual([
    true,
    false,
  ]);
  name.value = 'A';
  form.highlightRequired(true);
  expect(name.className).not.toContain('required');
  phone.value = '123456789';
  expect(form.isValid()).toBe(true);
  expect(document.querySelector('.k7r_rnd_invalid_input_highlight')).toBeNull();
});
