/*
  The second tap of a double one is meant for what the first has hit. When something else stands there by then, such as
  the next row's bin or the way to another patient, it does nothing. Clicks by keyboard and screen reader have no
  `detail`.
*/

const controls = 'a[href], button, input, label, select, summary, textarea, [tabindex="0"]';
const pause = 350;
const reach = 24;
/** Who still taps then wants what stands there. */
const patience = 1000;

/** Not every web view says of a click what has made it. */
let pointer = '';
/** `since`: when the first of these taps came, which was not ignored. */
let last = { control: null as Element | null, x: 0, y: 0, at: -pause, since: 0 };

/** The system counts the clicks of a mouse; taps of a finger are counted differently on each kind of phone. */
function isSecond(click: MouseEvent): boolean {
  if (pointer === 'mouse') return click.detail > 1;
  const { clientX, clientY, timeStamp } = click;
  const isAtOnce = timeStamp - last.at < pause && timeStamp - last.since < patience;
  return isAtOnce && Math.hypot(clientX - last.x, clientY - last.y) < reach;
}

/** A label's tap is also its field's. */
function controlOf(target?: EventTarget): Element | null {
  const control = target instanceof Element ? target.closest(controls) : null;
  return control instanceof HTMLLabelElement ? (control.control ?? control) : control;
}

/** What is drawn afresh stays the same control by its `id`: words may stand in two rows. */
function isSame(control: Element, former: Element | null): boolean {
  return control === former || (control.id !== '' && control.id === former?.id);
}

addEventListener(
  'pointerdown',
  ({ pointerType }) => {
    pointer = pointerType;
  },
  { capture: true, passive: true },
);

addEventListener(
  'click',
  click => {
    if (click.detail === 0) return;
    const [pressed] = click.composedPath(); // also within a page that has a tree of its own
    const control = controlOf(pressed);
    if (control && isSecond(click) && !isSame(control, last.control)) {
      click.preventDefault();
      click.stopImmediatePropagation();
      last.at = click.timeStamp; // so is a third one
    } else {
      const { clientX: x, clientY: y, timeStamp: at } = click;
      last = { control, x, y, at, since: at };
    }
  },
  { capture: true },
);
