// For tests: a real finger on the screen, with all that the browser makes of it (scrolling, clicks, cancels).
import { cdp } from 'vitest/browser';

type Point = [x: number, y: number];

const pause = () => new Promise(resolve => requestAnimationFrame(resolve));

/** Seconds. A busy machine makes no finger slow: one event follows the other at once, unless a test has waited. */
let time = 0;

async function touch(type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: Point[]): Promise<void> {
  const frame = window.frameElement?.getBoundingClientRect();
  const scale = frame ? frame.width / innerWidth : 1;
  const touchPoints = points.map(([x, y], id) => ({
    id,
    x: (frame?.x ?? 0) + x * scale,
    y: (frame?.y ?? 0) + y * scale,
  }));
  time += 0.016;
  await cdp().send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: time });
}

type Place = Pick<Element, 'getBoundingClientRect'>;

/** Presses the middle of an element; the answer moves the finger from there, and lifts it. `isNext`: at once after the last. */
export async function press(
  element: Place,
  isNext = false,
): Promise<{ move(x: number, y: number): Promise<void>; lift(): Promise<void> }> {
  const box = element.getBoundingClientRect();
  const start: Point = [box.x + box.width / 2, box.y + box.height / 2];
  if (!isNext) time = Math.max(time, Date.now() / 1000);
  let at: Point = [0, 0];
  await touch('touchStart', start);
  return {
    async move(x, y) {
      const from = at;
      for (let step = 1; step <= 5; step++) {
        at = [from[0] + ((x - from[0]) * step) / 5, from[1] + ((y - from[1]) * step) / 5];
        await touch('touchMove', [start[0] + at[0], start[1] + at[1]]);
        await pause();
      }
    },
    lift: () => touch('touchEnd'),
  };
}

export async function tap(element: Place): Promise<void> {
  await (await press(element)).lift();
}

export async function doubleTap(element: Element): Promise<void> {
  await tap(element);
  await (await press(element, true)).lift();
}

/** A quick stroke of so many pixels across and down. */
export async function stroke(element: Element, x: number, y = 0): Promise<void> {
  const finger = await press(element);
  await finger.move(x, y);
  await finger.lift();
}

/** Two fingers side by side, about the middle of an element: so many pixels apart at first, and at the end. */
export async function pinch(element: Element, from: number, to: number): Promise<void> {
  const { x, y, width, height } = element.getBoundingClientRect();
  const fingers = (distance: number): Point[] =>
    [-1, 1].map(side => [x + width / 2 + (side * distance) / 2, y + height / 2]);
  await touch('touchStart', ...fingers(from));
  for (let step = 1; step <= 5; step++) {
    await touch('touchMove', ...fingers(from + ((to - from) * step) / 5));
    await pause();
  }
  await touch('touchEnd');
}
