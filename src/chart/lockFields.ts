/** Text stays readable and can be copied, and rows show their notes and details; everything else is off. */
export function lockFields(element: HTMLElement): void {
  for (const field of element.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('input, textarea')) {
    field.readOnly = true;
    if (/checkbox|radio|date/.test(field.type)) field.disabled = true;
  }
  for (const control of element.querySelectorAll<HTMLButtonElement | HTMLSelectElement>(
    'select, button:not([data-notes], [data-details])',
  ))
    control.disabled = true;
  for (const editor of element.querySelectorAll<HTMLElement>('[contenteditable]'))
    editor.contentEditable = 'false';
}
