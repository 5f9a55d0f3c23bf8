/** Text stays readable and can be copied; everything else that changes a value is off. */
export function lockFields(element: HTMLElement): void {
  for (const field of element.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('input, textarea')) {
    field.readOnly = true;
    if (/checkbox|radio|date/.test(field.type)) field.disabled = true;
  }
  for (const control of element.querySelectorAll<HTMLButtonElement | HTMLSelectElement>(
    'select, button[data-edits]',
  ))
    control.disabled = true;
  for (const editor of element.querySelectorAll<HTMLElement>('[contenteditable]'))
    editor.contentEditable = 'false';
}
