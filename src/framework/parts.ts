interface Ending {
  destroy(): void;
}

/** The component of each element that one has drawn: what stands in it is no part of those around it. */
const components = new WeakMap<Element, Ending>();

export function markComponent(element: Element, component: Ending): void {
  components.set(element, component);
}

/** For who has taken a page or a popup off the screen for good: ends every component that stands in it. */
export function endComponentsIn(view: Element): void {
  for (const element of [view, ...view.querySelectorAll('*')]) components.get(element)?.destroy();
}

function ownParts(root: Element, selector: string): Element[] {
  return [...root.querySelectorAll(selector)].filter(part => {
    for (let at: Element | null = part; at && at !== root; at = at.parentElement) {
      if (components.has(at)) return false;
    }
    return true;
  });
}

/**
 * The parts of a view that selectors name, each with its like in a fresh view. Nothing when the two
 * don't have the same parts, or when the whole view is meant.
 */
export function matchParts(
  old: Element,
  fresh: Element,
  selectors: Iterable<string>,
): [Element, Element][] | undefined {
  const pairs = new Map<Element, Element>();
  for (const selector of selectors) {
    const before = ownParts(old, selector);
    const after = ownParts(fresh, selector);
    if (old.matches(selector) || before.length !== after.length) return undefined;
    before.forEach((part, index) => {
      const next = after[index];
      if (next) pairs.set(part, next);
    });
  }
  const parts = [...pairs.keys()];
  return [...pairs].filter(([part]) => !parts.some(other => other !== part && other.contains(part)));
}

/** Puts `next` in the place of `old`. A focused control with an id keeps the focus, and a text field its caret. */
export function swap(old: Element, next: Element): void {
  const focused = document.activeElement;
  const [start, end] = isTextField(focused) ? [focused.selectionStart, focused.selectionEnd] : [];
  old.replaceWith(next);
  if (!focused?.id || focused.isConnected) return;
  const successor = document.getElementById(focused.id);
  successor?.focus({ preventScroll: true });
  if (isTextField(successor) && typeof start === 'number') successor.setSelectionRange(start, end ?? start);
}

function isTextField(element: Element | null): element is HTMLInputElement | HTMLTextAreaElement {
  return element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
}
