import { addClearButton, keepDigits } from './fields';

const done = new WeakSet<Element>();

function each<E extends Element>(root: ParentNode, selector: string, behave: (element: E) => void): void {
  const found = [...root.querySelectorAll<E>(selector)];
  for (const element of found) {
    if (done.has(element)) continue;
    done.add(element);
    behave(element);
  }
}

/**
 * Gives markup the behaviour that it declares: `input[data-clearable]` a clear button, `input[data-digits]` nothing
 * but digits.
 * Once for each element, however often it is called.
 */
export function enhance(root: ParentNode): void {
  each(root, 'input[data-clearable]', addClearButton);
  each(root, 'input[data-digits]', keepDigits);
}
