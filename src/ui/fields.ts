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

/** Measured on a copy: an area that is shorter for a moment would scroll the page. */
function heightOfText(area: HTMLTextAreaElement): number {
  const copy = area.cloneNode() as HTMLTextAreaElement;
  copy.value = area.value;
  copy.style.cssText = `position: absolute; visibility: hidden; width: ${area.offsetWidth}px; height: 0; min-height: 0`;
  area.after(copy);
  const { scrollHeight } = copy;
  copy.remove();
  return scrollHeight + area.offsetHeight - area.clientHeight;
}

/** As high as its text, for web views that don't know `field-sizing`. Fitting is no edit: it raises no event. */
export function growWithText(area: HTMLTextAreaElement): void {
  if (CSS.supports('field-sizing', 'content')) return;
  const fit = () => {
    if (area.clientWidth) area.style.height = `${heightOfText(area)}px`;
  };
  const fitInNextFrame = () => requestAnimationFrame(fit);
  area.addEventListener('input', fit);
  // What changes its size while sizes are told makes an error of the page.
  new ResizeObserver(fitInNextFrame).observe(area);
  fitInNextFrame(); // before it is first seen
}

/** Drops every other character before anybody else hears of the input. */
export function keepDigits(input: HTMLInputElement): void {
  const keep = () => {
    const { value, selectionStart } = input;
    const digits = value.replace(/\D/g, '');
    if (digits === value) return;
    const caret = value.slice(0, selectionStart ?? value.length).replace(/\D/g, '').length;
    input.value = digits;
    input.setSelectionRange(caret, caret);
  };
  input.addEventListener('input', keep, { capture: true });
}
