const controls = 'a[href], button, input, select, summary, textarea, [tabindex]';

/** Finds what had the focus, or what has come in its place. */
export type FocusPlace = () => HTMLElement | undefined;

/** The control that was used last. An iPhone gives the focus to no button that is tapped. */
let last: { control: Element; page: Element; find: FocusPlace } | undefined;

function remember({ target }: Event): void {
  const control = target instanceof Element ? target.closest(controls) : null;
  if (!control || control === last?.control) return;
  last = { control, page: control.closest('.ui-page, dialog') ?? document.body, find: wayTo(control) };
}

addEventListener('focusin', remember);
addEventListener('click', remember, { capture: true });

/** The way back to the control that was used last, if it stands in this page. */
export function focusPlace(page: Element): FocusPlace | undefined {
  return last && page.contains(last.control) ? last.find : undefined;
}

/** Where each page was left. */
export const placesLeft = new WeakMap<Node, FocusPlace>();

function inherit(changes: readonly MutationRecord[]): void {
  for (const { removedNodes, addedNodes } of changes) {
    const place = removedNodes[0] && placesLeft.get(removedNodes[0]);
    if (place && addedNodes[0]) placesLeft.set(addedNodes[0], place);
  }
}

/**
 * To a control that may have been drawn anew by then. If it has gone, the first one of its row stands in for it, and if that
 * has gone too, the same control of the row that has moved up.
 */
function wayTo(control: Element): FocusPlace {
  const page = control.closest('.ui-page, dialog') ?? document.body;
  const row = control.closest('li, tr');
  const place = likesOf(control, page, nameOf(control)).indexOf(control);
  const beside = [row?.nextElementSibling, row?.previousElementSibling].map(it =>
    it?.querySelector(kindOf(control)),
  );
  const follow = (it: Element | null | undefined, at = 0) => {
    const name = it ? nameOf(it) : ''; // out of its row it has another
    return () => {
      if (!it || it.isConnected) return it;
      const pageNow = page.isConnected ? page : (document.querySelector('.ui-active') ?? page);
      return likesOf(it, pageNow, name)[at];
    };
  };
  const toRow = follow(row);
  const ways = [
    follow(control, place),
    () => toRow()?.querySelector(controls),
    ...beside.map(it => follow(it)),
  ];
  return () => {
    for (const find of ways) {
      const found = find();
      if (canHaveFocus(found)) return found;
    }
    return undefined;
  };
}

const kindOf = ({ localName, className }: Element) =>
  className ? `${localName}[class="${CSS.escape(className)}"]` : localName;

function likesOf(control: Element, page: Element, name: string): Element[] {
  return [...page.querySelectorAll(kindOf(control))].filter(other => nameOf(other) === name);
}

/** What stays the same: "Actions for BIRCHLEY, TOMAS", or the name at the head of a row, whatever else that tells. */
function nameOf(control: Element): string {
  const { id, ariaLabel, textContent } = control;
  const row = control.closest('li, tr')?.id ?? '';
  return id || `${row} ${ariaLabel ?? control.querySelector('b, h2, h3')?.textContent ?? textContent}`;
}

const isInSight = (element: Element) => element.getClientRects().length > 0;

function canHaveFocus(element: Element | null | undefined): element is HTMLElement {
  return element instanceof HTMLElement && isInSight(element) && !element.matches(':disabled');
}

/** What tells where one is, at the start of a page or a popup. */
export function startOf(page: Element | null): HTMLElement | undefined {
  return page?.querySelector<HTMLElement>('h1, h2, [autofocus]') ?? undefined;
}

export function giveFocus(place: HTMLElement | undefined): void {
  if (place?.matches('h1, h2') && !place.hasAttribute('tabindex')) place.tabIndex = -1;
  place?.focus({ preventScroll: true });
}

export function isFocusFree(): boolean {
  const { activeElement } = document;
  // What has been hidden keeps the focus until the next frame, and a closed dialog longer.
  return !activeElement || activeElement === document.body || !isInSight(activeElement);
}

/** Gives the focus to the start of a page, unless something else has got it by then. */
export function startLater(page: () => Element | null): void {
  setTimeout(() => {
    if (isFocusFree()) giveFocus(startOf(page()));
  }, 100);
}

/** What stands beside a control that has left the page gets its focus: keyboard and screen reader would begin at the top again. */
function recover(): void {
  if (!last) return;
  const { control, page, find } = last;
  if (!control.isConnected) last = undefined; // or each further change of the page would have it laid out here
  if (!isFocusFree() || isInSight(control) || !isInSight(page)) return; // what is only disabled may have it back
  const place = find();
  if (place && !place.matches('input, select, textarea')) giveFocus(place);
  else startLater(() => (isInSight(page) ? page : null));
}

new MutationObserver(changes => {
  inherit(changes);
  if (last && !last.control.isConnected) recover();
}).observe(document, { childList: true, subtree: true });
addEventListener('focusout', ({ relatedTarget }) => {
  if (!relatedTarget) queueMicrotask(recover);
});
