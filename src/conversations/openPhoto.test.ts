import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { drawPicture } from '../../demo/phone/pictures';
import { doubleTap, pinch, stroke } from '../testing/finger';
import { openPhoto } from './openPhoto';

async function open(width: number, height: number) {
  const photo = new Image();
  photo.src = `data:image/jpeg;base64,${drawPicture({ width, height })}`;
  await photo.decode();
  openPhoto(photo);
  const picture = document.querySelector<HTMLElement>('.k7r-dm-photo-frame > img');
  const frame = picture?.parentElement;
  if (!picture || !frame) throw new Error('No photo is open');
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  /** The part of the photo that is in sight, in hundredths of its width. */
  const seen = () => {
    const [all, part] = [picture, frame].map(it => it.getBoundingClientRect());
    if (!all || !part) return [];
    return [part.left, part.right].map(edge => Math.round((100 * (edge - all.left)) / all.width));
  };
  return { frame, seen };
}

test('a photo fills the width, grows under two fingers, is dragged to its edges, and fits again', async () => {
  const { frame, seen } = await open(1600, 1200);
  expect(seen()).toEqual([0, 100]);
  expect(frame.getBoundingClientRect().width).toBe(innerWidth - 30);

  await pinch(frame, 60, 180);
  const [left = 0, right = 0] = seen();
  expect(right - left).toBeLessThan(60);
  await stroke(frame, 150);
  await stroke(frame, 150);
  expect(seen()[0]).toBe(0);
  await stroke(frame, -150, -100);
  expect(seen()[0]).toBeGreaterThan(0);
  expect(seen()[1]).toBeLessThanOrEqual(100);
  await pinch(frame, 200, 20);
  expect(seen()).toEqual([0, 100]);

  await doubleTap(frame);
  expect(seen()).toEqual([17, 83]);
  const { innerWidth: before, innerHeight: height } = window;
  onTestFinished(() => page.viewport(before, height));
  await page.viewport(320, height); // the phone has been turned
  await expect.poll(() => frame.getBoundingClientRect().width).toBe(290);
  expect(seen()).toEqual([0, 100]);
  await page.getByRole('button', { name: 'Close' }).click();
  expect(page.getByRole('dialog').elements()).toEqual([]);
});

test.each([
  ['on a phone with bars of its own', '--safe-bottom: 81px', innerHeight],
  ['with very large text on a phone on its side', 'font-size: 200%', 390],
])('a screenshot of a phone can be seen to its end, also %s', async (_where, look, height) => {
  const before = innerHeight;
  await page.viewport(innerWidth, height);
  document.documentElement.style.cssText = look;
  onTestFinished(async () => {
    document.documentElement.removeAttribute('style');
    await page.viewport(innerWidth, before);
  });
  const { frame } = await open(1170, 2532);
  await stroke(frame, 0, -300);
  await stroke(frame, 0, -300);
  const [photo, popup] = [frame.firstElementChild, frame.closest('.ui-popup')].map(
    it => it?.getBoundingClientRect().bottom ?? 0,
  );
  expect(Math.round(photo ?? 0)).toBe(Math.round(popup ?? 1));
  await page.getByRole('button', { name: 'Close' }).click();
});

test('an ECG strip has room to be enlarged until its beats can be read', async () => {
  const { frame } = await open(1600, 320);
  const edges = () => {
    const [box, strip] = [frame, frame.firstElementChild].map(it => it?.getBoundingClientRect());
    return [(strip?.top ?? 0) - (box?.top ?? 0), (box?.bottom ?? 0) - (strip?.bottom ?? 0)].map(Math.round);
  };
  const [above = 0, below] = edges();
  expect(above).toBeGreaterThan(40);
  expect(below).toBe(above); // in the middle
  await pinch(frame, 30, 170);
  expect(Math.max(...edges())).toBeLessThanOrEqual(0); // all of the room is used
  await page.getByRole('button', { name: 'Close' }).click();
});
