import './gestures.css';

interface GestureOptions {
  /** Acts on the elements inside that match this selector, also on those that come later. */
  on?: string;
}

type GestureHandler = (event: MouseEvent, target: HTMLElement) => void;

/** A label without a field is a text: sites write such ones in their reports. */
const controls =
  'a[href], button, input, label[for], label:has(button, input, select, textarea), select, summary, textarea, [role="button"], [role="link"]';
const actOnEnter = 'a[href], button, input, select, summary, textarea';
const texts = 'input:not([type="checkbox"], [type="radio"]), textarea, select, [contenteditable]';

/** Presses that a gesture has taken; nothing else comes of them. */
const taken = new WeakSet<Event>();

function take(press: PointerEvent): void {
  taken.add(press);
  const next = new AbortController();
  const once = { capture: true, signal: next.signal };
  addEventListener('pointerdown', () => next.abort(), once);
  addEventListener(
    'click',
    click => {
      if (click.detail === 0) return; // from the keyboard or a script, not from this press
      click.preventDefault();
      click.stopImmediatePropagation();
      next.abort();
    },
    once,
  );
}

function targetOf(event: Event, element: HTMLElement, on?: string): HTMLElement | undefined {
  if (!(event.target instanceof Element)) return undefined;
  const target = on ? event.target.closest<HTMLElement>(on) : element;
  return target && element.contains(target) ? target : undefined;
}

/**
 * A finger, the mouse, a screen reader, or Enter and Space on a focused element. A tap on a control inside
 * the element belongs to that control, unless `controls` is set; `event.stopPropagation()` keeps a tap from
 * the elements around.
 */
export function onTap(
  element: HTMLElement,
  handler: GestureHandler,
  { on, controls: withControls = false }: GestureOptions & { controls?: boolean } = {},
): () => void {
  const tapped = (event: MouseEvent) => {
    const target = targetOf(event, element, on);
    if (!target) return;
    const control = event.target instanceof Element && event.target.closest(controls);
    if (!withControls && control && control !== target && target.contains(control)) return;
    handler(event, target);
  };
  const keyed = (event: KeyboardEvent) => {
    const target = targetOf(event, element, on);
    if (target !== event.target || target?.matches(actOnEnter)) return;
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    if (!event.repeat) target?.click();
  };
  element.addEventListener('click', tapped);
  element.addEventListener('keydown', keyed);
  return () => {
    element.removeEventListener('click', tapped);
    element.removeEventListener('keydown', keyed);
  };
}

/** Taps that have done what the element's name says. */
const carriedOut = new WeakSet<Event>();

/**
 * Taps on the `[data-action]` elements inside, also on those that come later: each does what its name says, once,
 * when a component and the page around it both know that name.
 */
export function onActions(element: HTMLElement, actions: Record<string, () => void>): () => void {
  return onTap(
    element,
    (event, { dataset }) => {
      const act = actions[dataset.action ?? ''];
      if (!act || carriedOut.has(event)) return;
      carriedOut.add(event);
      act();
    },
    { on: '[data-action]' },
  );
}

export function onDoubleTap(
  element: HTMLElement,
  handler: GestureHandler,
  options?: GestureOptions,
): () => void {
  let first: MouseEvent | undefined;
  return onTap(
    element,
    (event, target) => {
      const second =
        first &&
        event.timeStamp - first.timeStamp < 400 &&
        Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY) < 30;
      first = second ? undefined : event;
      if (second) handler(event, target);
    },
    options,
  );
}

interface Steps {
  move?(event: PointerEvent): void;
  end?(event: PointerEvent): void;
  stopped?(): void;
}

/** Follows a finger, or the mouse, from each press to its release. */
function followPresses(element: HTMLElement, begin: (press: PointerEvent) => Steps | undefined): () => void {
  let stopPress = () => {};
  const pressed = (press: PointerEvent) => {
    if (!press.isPrimary || press.button !== 0) return;
    stopPress();
    const steps = begin(press);
    if (!steps) return;
    const over = new AbortController();
    const options = { capture: true, signal: over.signal };
    stopPress = () => {
      if (over.signal.aborted) return;
      over.abort();
      steps.stopped?.();
    };
    const ended = (event: PointerEvent) => {
      if (event.pointerId !== press.pointerId) return;
      steps.end?.(event);
      stopPress();
    };
    addEventListener(
      'pointermove',
      event => {
        if (event.pointerId === press.pointerId) steps.move?.(event);
      },
      options,
    );
    addEventListener('pointerup', ended, options);
    addEventListener('pointercancel', ended, options);
  };
  element.addEventListener('pointerdown', pressed);
  return () => {
    element.removeEventListener('pointerdown', pressed);
    stopPress();
  };
}

/** Keeps a mouse that swipes or drags from selecting text and from dragging pictures. */
function withoutSelection(steps: Steps): Steps {
  const over = new AbortController();
  const options = { capture: true, signal: over.signal };
  addEventListener('selectstart', event => event.preventDefault(), options);
  addEventListener('dragstart', event => event.preventDefault(), options);
  return { ...steps, stopped: () => over.abort() };
}

interface LongPressOptions extends GestureOptions {
  /** Milliseconds; 750 when not given. */
  after?: number;
  /** Runs once the finger rests; what it returns runs when the finger lifts, moves or has pressed long enough. */
  whileHolding?: (press: PointerEvent, target: HTMLElement) => () => void;
}

/** A finger that rests on the element, the right mouse button or the menu key. No tap follows. */
export function onLongPress(
  element: HTMLElement,
  handler: GestureHandler,
  { on, after = 750, whileHolding }: LongPressOptions = {},
): () => void {
  let isPressed = false;

  const stopFollowing = followPresses(element, press => {
    const target = targetOf(press, element, on);
    if (!target) return undefined;
    let release: (() => void) | undefined;
    const rest = setTimeout(() => {
      release = whileHolding?.(press, target);
    }, 100);
    const long = setTimeout(() => {
      letGo();
      if (taken.has(press)) return;
      take(press);
      handler(press, target);
    }, after);
    const letGo = () => {
      clearTimeout(rest);
      clearTimeout(long);
      target.classList.remove('ui-pressed');
      release?.();
      release = undefined;
    };
    isPressed = true;
    target.classList.add('ui-pressed');
    return {
      move: event => {
        if (Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) > 10) letGo();
      },
      stopped: () => {
        isPressed = false;
        letGo();
      },
    };
  });

  const menuWanted = (event: MouseEvent) => {
    const target = targetOf(event, element, on);
    if (!target) return;
    event.preventDefault();
    if (!isPressed) handler(event, target);
  };
  element.addEventListener('contextmenu', menuWanted);
  return () => {
    element.removeEventListener('contextmenu', menuWanted);
    stopFollowing();
  };
}

/** A quick stroke to the left or right. The innermost element that listens gets it; scrolling goes on as ever. */
export function onSwipe(
  element: HTMLElement,
  handler: (direction: 'left' | 'right', target: HTMLElement) => void,
  { on }: GestureOptions = {},
): () => void {
  element.style.touchAction = 'pan-y pinch-zoom';
  return followPresses(element, press => {
    const target = targetOf(press, element, on);
    if (!target || (press.target instanceof Element && press.target.closest(texts))) return undefined;
    return withoutSelection({
      end: event => {
        if (event.type !== 'pointerup' || taken.has(press)) return;
        const x = event.clientX - press.clientX;
        const y = event.clientY - press.clientY;
        if (Math.abs(x) < 30 || Math.abs(x) < 2 * Math.abs(y)) return;
        if (event.timeStamp - press.timeStamp > 1000) return;
        take(press);
        handler(x < 0 ? 'left' : 'right', target);
      },
    });
  });
}

export interface DragStep {
  phase: 'start' | 'move' | 'end' | 'cancel';
  /** What the finger pressed. */
  from: Element;
  /** Pixels from the press; at the end, those of the last step that was not refused. */
  x: number;
  y: number;
}

/**
 * Reports each step of a drag, which begins `after` so many pixels. A handler that answers false refuses the step; a
 * refused start leaves the finger to scrolling, swipes and taps.
 */
export function onDrag(
  element: HTMLElement,
  handler: (step: DragStep) => boolean | undefined,
  { axis, after = 8 }: { axis?: 'x' | 'y'; after?: number } = {},
): () => void {
  let state: 'waiting' | 'dragging' | 'refused' = 'waiting';
  if (axis === 'x') element.style.touchAction = 'pan-y pinch-zoom';
  // A finger scrolls until its drag has begun.
  const keepFromScrolling = (event: TouchEvent) => {
    if (state === 'dragging' && event.cancelable) event.preventDefault();
  };
  element.addEventListener('touchmove', keepFromScrolling, { passive: false });
  const stopFollowing = followPresses(element, press => {
    const from = press.target;
    state = 'waiting';
    if (!(from instanceof Element) || from.closest(texts)) return undefined;
    let last = { x: 0, y: 0 };
    return withoutSelection({
      move: event => {
        const x = event.clientX - press.clientX;
        const y = event.clientY - press.clientY;
        if (state === 'waiting' && Math.hypot(x, y) > after) {
          const isAcross = axis && (axis === 'x' ? Math.abs(y) > Math.abs(x) : Math.abs(x) > Math.abs(y));
          const isMine = !isAcross && !taken.has(press) && handler({ phase: 'start', from, x, y }) !== false;
          state = isMine ? 'dragging' : 'refused';
          if (isMine) take(press);
        }
        if (state === 'dragging' && handler({ phase: 'move', from, x, y }) !== false) last = { x, y };
      },
      end: event => {
        if (state === 'dragging')
          handler({ phase: event.type === 'pointerup' ? 'end' : 'cancel', from, ...last });
      },
    });
  });
  return () => {
    element.removeEventListener('touchmove', keepFromScrolling);
    stopFollowing();
  };
}
