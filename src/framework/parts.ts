interface Component {
  readonly jqDom: HTMLElement;
  destroy(): void;
}

/** The component of each element that one has drawn: what stands in it is no part of those around it. */
const components = new WeakMap<Element, Component>();

export function markComponent(element: Element, component: Component): void {
  components.set(element, component);
}

/** What stands now for a view that its component may have drawn afresh since. */
export function newestView(view: HTMLElement): HTMLElement {
  return components.get(view)?.jqDom ?? view;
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

/**
 * Call it before a view is drawn afresh. What is returned gives the focused control of that view the focus back, and a
 * text field its caret too: the control itself when it has been moved, or the one that has taken its place.
 */
export function keepFocus(view: Element): () => void {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || !view.contains(focused)) return () => {};
  const [start, end] = isTextField(focused) ? [focused.selectionStart, focused.selectionEnd] : [];
  const findSuccessor = successorOf(focused);
  return () => {
    if (document.activeElement !== document.body) return;
    const control = focused.isConnected ? focused : findSuccessor();
    control?.focus({ preventScroll: true });
    if (control !== focused && isTextField(control) && typeof start === 'number')
      control.setSelectionRange(start, end ?? start);
  };
}

/**
 * What has the focused control's id. Without one it is the only control of its component with the same name and `data-`
 * attributes; for a field, the one at the same place, as long as there are still as many, and the same text.
 */
function successorOf(control: Element): () => HTMLElement | null | undefined {
  if (control.id) return () => document.getElementById(control.id);
  let view: Element | null = control;
  while (view && !components.has(view)) view = view.parentElement;
  const component = view && components.get(view);
  if (!view || !component) return () => undefined;
  if (!isTextField(control)) {
    const isKnown = namesakes(control, view).length === 1;
    return () => {
      const [next, other] = namesakes(control, component.jqDom);
      return isKnown && !other ? next : undefined;
    };
  }
  const before = textFieldsIn(view);
  return () => {
    const after = textFieldsIn(component.jqDom);
    const successor = after[before.indexOf(control)];
    return after.length === before.length && successor?.value === control.value ? successor : undefined;
  };
}

function namesakes(control: Element, view: Element): HTMLElement[] {
  const name = nameOf(control);
  if (!name) return [];
  return [...view.querySelectorAll<HTMLElement>(control.localName)].filter(other => nameOf(other) === name);
}

function nameOf(control: Element): string {
  const names = [...control.attributes].filter(({ name }) => name === 'name' || name.startsWith('data-'));
  return names.map(({ name, value }) => `${name}=${value}`).join(' ');
}

const textFieldsIn = (view: Element) => [...view.querySelectorAll('input, textarea')].filter(isTextField);

function isTextField(element: Element | null | undefined): element is HTMLInputElement | HTMLTextAreaElement {
  return element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
}
