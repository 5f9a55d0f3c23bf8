import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { markup } from '../../ui';
import { wholeNumbers } from './wholeNumbers';

const widths = Array.from({ length: 30 }, (_, index) => 45 + 4 * index);

const ellipsis = 'text-overflow: ellipsis; white-space: pre';
const clamp = 'display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 1';

test.each([
  ['To 1250000 units/h', ellipsis],
  ['To 1250000 units/h', clamp],
  ['To 1 250 000 units/h', ellipsis],
  ['To 1 250 000 units/h', clamp],
  ['1250000 units/h', ellipsis],
  ['1250000 units/h', clamp],
])('a box that cuts its text cuts no number: %s, %s', async (text, style) => {
  const boxes = markup`<div style="width: 300px; background: white">${widths.map(
    width =>
      markup`<p style="width: ${width}px; height: 20px; margin: 0; overflow: hidden; color: black; font: 16px/20px sans-serif; ${style}">${wholeNumbers(text)}</p>`,
  )}</div>`.toElement();
  for (const figures of boxes.querySelectorAll('span')) figures.style.color = 'red';
  document.body.append(boxes);
  const base64 = await page.screenshot({ element: boxes, save: false });
  boxes.remove();

  const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64}`)).blob());
  const canvas = new OffscreenCanvas(picture.width, picture.height).getContext('2d');
  canvas?.drawImage(picture, 0, 0);
  const scale = picture.width / 300;
  const red = widths.map((_, index) => {
    const { data = [] } =
      canvas?.getImageData(0, index * 20 * scale, picture.width, 20 * scale) ?? ({} as Partial<ImageData>);
    return data.filter((value, place) => place % 4 === 0 && value > 200 && (data[place + 1] ?? 0) < 100)
      .length;
  });
  const shares = red.map(count => Math.round((10 * count) / Math.max(...red)) / 10);
  expect([...new Set(shares)]).toEqual([0, 1]);
});

test.each(['-1200', '<60', '>100\u00a0000', '(-1200', '<-2', '>=60'])(
  'no line ends after the sign of a number: %s',
  text => {
    const [marked, plain] = [wholeNumbers(text), text].map(shown => {
      const box = markup`<p style="width: min-content; overflow-wrap: normal">${shown}</p>`.toElement();
      document.body.append(box);
      const { clientHeight } = box;
      box.remove();
      return clientHeight;
    });
    expect(marked).toBe(plain);
  },
);

test.each(['½-1', '36°-38°', '5-10'])('no line begins with the dash of a range as with a sign: %s', text => {
  const numbers = [...wholeNumbers(text).toFragment().querySelectorAll('span')].map(it => it.textContent);
  expect(numbers.filter(number => number.startsWith('-'))).toEqual([]);
});
