import { expect, test } from 'vitest';
import { scalePicture } from './desktopCamera';

const fitting = { width: 20, height: 20 };

/** Black on the left up to this column, and transparent from there. */
function picture(width: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(40, 40);
  canvas.getContext('2d')?.fillRect(0, 0, width, 40);
  return canvas.convertToBlob();
}

test('what is transparent in a picture is white in the photo that is sent, not black', async () => {
  const photo = new Image();
  photo.src = `data:image/jpeg;base64,${await scalePicture(await picture(20), fitting)}`;
  await photo.decode();
  const shown = new OffscreenCanvas(20, 20).getContext('2d');
  shown?.drawImage(photo, 0, 0);
  const [red, green, blue] = shown?.getImageData(18, 10, 1, 1).data ?? [];
  expect(Math.min(red ?? 0, green ?? 0, blue ?? 0)).toBeGreaterThan(230);
});

test.each([
  ['that is no picture', Promise.resolve(new Blob(['%PDF']))],
  ['of which nothing is drawn', picture(0)],
])('a file %s is refused', async (_what, file) => {
  await expect(scalePicture(await file, fitting)).rejects.toMatchObject({ code: 3 });
});
