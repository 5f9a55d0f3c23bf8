import type { CaptureError, Phone, PictureOptions, StoredVideo } from './Phone';
import { phone } from './shell';
import { uploadFromBrowser } from './uploadFromBrowser';

type Camera = Pick<Phone, 'takePicture' | 'videos' | 'upload'>;

/** The phone's camera, its gallery and what they hand over; in a desktop browser, files of that computer. */
export function camera(): Camera {
  return phone() ?? desktopCamera;
}

const desktopCamera: Camera = {
  async takePicture(options) {
    const file = await chooseFile('image/*');
    if (!file) throw { code: 1, message: 'No picture was chosen' } satisfies CaptureError;
    return scalePicture(file, options);
  },
  videos: {
    async capture() {
      const file = await chooseFile('video/*');
      if (!file) throw { code: 1, message: 'No video was chosen' } satisfies CaptureError;
      return [await videoOf(file)];
    },
    keep: async video => video,
    /** They are gone with the page. */
    list: async () => [],
    remove: async fullPath => URL.revokeObjectURL(fullPath),
  },
  upload: uploadFromBrowser,
};

function chooseFile(accept: string): Promise<File | undefined> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept });
  return new Promise(resolve => {
    input.addEventListener('change', () => resolve(input.files?.[0]));
    input.addEventListener('cancel', () => resolve(undefined));
    input.click();
  });
}

/** A file of this computer, as the phone would tell of its own recording. */
export async function videoOf(file: File): Promise<StoredVideo> {
  const fullPath = URL.createObjectURL(file);
  const player = document.createElement('video');
  const duration = await new Promise<number>(resolve => {
    player.onloadedmetadata = () => resolve(Number.isFinite(player.duration) ? player.duration : 0);
    player.onerror = () => resolve(0);
    player.src = fullPath;
  });
  player.removeAttribute('src');
  return { fullPath, name: file.name, type: file.type, size: file.size, duration };
}

/** The picture as JPEG in base64, made to fit, never enlarged. */
export async function scalePicture(
  file: Blob,
  { width, height, quality = 80 }: Pick<PictureOptions, 'width' | 'height' | 'quality'>,
): Promise<string> {
  const picture = await createImageBitmap(file).catch(({ message }: Error) => {
    throw { code: 3, message } satisfies CaptureError;
  });
  const scale = Math.min(1, width / picture.width, height / picture.height);
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(picture.width * scale);
  canvas.height = Math.round(picture.height * scale);
  const context = canvas.getContext('2d');
  context?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  // A browser that lacks the memory draws nothing, and says nothing.
  if (!context?.getImageData(0, 0, canvas.width, canvas.height).data.some(byte => byte > 0))
    throw { code: 3, message: 'The browser can not shrink this picture' } satisfies CaptureError;
  // JPEG shows what is transparent as black.
  context.globalCompositeOperation = 'destination-over';
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', quality / 100).replace(/^.*,/, '');
}
