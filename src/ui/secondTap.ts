/*
  The second tap of a double one is meant for what the first has hit. When something else stands there by then, such as
  the next row's bin or the way to another patient, it does nothing. Clicks by keyboard and screen reader have no
  `detail`.
*/

const controls = 'a[href], button, input, label, select, summary, textarea, [tabindex="0"]';
const pause = 350;
const reach = 24;

interface Tap {
  control: Element | null;
  x: number;
  y: number;
  at: number;
}

let last: Tap | undefined;
/** Who has moved the mouse since has looked where it goes. */
let isAimed = false;

/** A label's tap is also its field's. */
function controlOf(target: EventTarget | null): Element | null {
  const control = target instanceof Element ? target.closest(controls) : null;
  return control instanceof HTMLLabelElement ? (control.control ?? control) : control;
}

/** What is drawn afresh stays the same control by its `id`: words may stand in two rows. */
function isSame(control: Element, former: Element | null): boolean {
  return control === former || (control.id !== '' && control.id === former?.id);
}

addEventListener(
  'pointermove',
  ({ pointerType }) => {
    if (pointerType === 'mouse') isAimed = true;
  },
  { capture: true, passive: true },
);

addEventListener(
  'click',
  event => {
    if (event.detail === 0) return;
    const { target, clientX: x, clientY: y, timeStamp: at } = event;
    const control = controlOf(target);
    const isSecond = last && !isAimed && at - last.at < pause && Math.hypot(x - last.x, y - last.y) < reach;
    if (last && isSecond && control && !isSame(control, last.control)) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    last = { control, x, y, at };
    isAimed = false;
  },
  { capture: true },
);
