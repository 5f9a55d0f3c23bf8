import xmark from '@fortawesome/fontawesome-free/svgs/solid/circle-xmark.svg?raw';
import './fields.css';
import { addIcons } from './Icon';
import { markup } from './Markup';

addIcons({ clear: xmark });

function tell(field: HTMLElement, ...types: string[]): void {
  for (const type of types) field.dispatchEvent(new Event(type, { bubbles: true }));
}

/** A button that empties the field and tells so as if the user had deleted the text. */
export function addClearButton(input: HTMLInputElement): void {
  const frame = markup`<span class="ui-clearable"></span>`.toElement();
  const button =
    markup`<button type="button" class="ui-clear" aria-label="Clear"><ui-icon name="clear"></ui-icon></button>`.toElement();
  if (!input.placeholder) input.placeholder = ' '; // the style hides the button while the placeholder shows
  input.replaceWith(frame);
  frame.append(input, button);
  button.addEventListener('click', event => {
    event.stopPropagation();
    input.value = '';
    tell(input, 'input', 'change');
    input.focus();
  });
}

/** Arabic and Persian keyboards write numbers with digits, and a decimal sign, of their own. */
export function plainDigits(text: string): string {
  return text
    .replace(/[\u0660-\u0669\u06f0-\u06f9]/g, digit => String(digit.charCodeAt(0) % 16))
    .replace('\u066b', '.');
}

/** Drops every other character before anybody else hears of the input. */
export function keepDigits(input: HTMLInputElement): void {
  const digitsOf = (text: string) => plainDigits(text).replace(/\D/g, '');
  const keep = () => {
    const { value, selectionStart } = input;
    const digits = digitsOf(value);
    if (digits === value) return;
    const caret = digitsOf(value.slice(0, selectionStart ?? value.length)).length;
    input.value = digits;
    input.setSelectionRange(caret, caret);
  };
  input.addEventListener('input', keep, { capture: true });
}
