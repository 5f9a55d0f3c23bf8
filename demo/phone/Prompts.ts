import {
  type CaptureError,
  type PhoneError,
  type PictureOptions,
  scalePicture,
  videoOf,
} from '../../src/phone';
import { drawPicture, recordVideo } from './pictures';
import type { Question } from './Question';
import type { SimulatedPhone } from './SimulatedPhone';
import type { VideoFile } from './SimulatedVideos';

/** The phone's own questions, over the app, for a person to answer. */
export class Prompts {
  private readonly _root: ShadowRoot;
  private readonly _isAndroid: boolean;

  constructor(phone: SimulatedPhone, root: ShadowRoot) {
    this._root = root;
    this._isAndroid = phone.platform === 'Android';

    this._show(phone.biometricPrompt, 'Is it you?', (asked, answer) => {
      const fail = (code: number, message: string): PhoneError => ({ code, message });
      const android: [string, PhoneError][] = [
        ['Time-out', fail(3, 'Fingerprint operation timed out')],
        ['PIN screen dismissed', fail(-109, 'Cancelled')],
      ];
      return [
        paragraph(asked.description),
        button('Recognised', () => answer('recognised'), 'main'),
        ...(asked.allowBackup ? [button(asked.backupTitle, () => answer('recognised'))] : []),
        button('Not recognised', () => answer(fail(-100, 'Authentication failed'))),
        ...(this._isAndroid ? android.map(([label, error]) => button(label, () => answer(error))) : []),
        button(asked.cancelTitle, () => answer(fail(-108, 'Cancelled'))),
      ];
    });

    this._show(phone.permissionPrompt, 'Allow DAXEL Mobile this?', (asked, answer) => [
      paragraph(asked.join(', ')),
      button('Allow', () => answer(true), 'main'),
      button('Deny', () => answer(false)),
    ]);

    this._show(phone.trackingPrompt, 'Allow DAXEL Mobile to track your activity?', (_asked, answer) => [
      button('Allow', () => answer(true)),
      button('Ask app not to track', () => answer(false)),
    ]);

    this._show(phone.camera, 'Camera', (asked, answer) => cameraControls(asked, answer));

    this._show(phone.videos.camera, 'Video camera', (_asked, answer) => videoControls(answer));

    this._show(phone.scanner, 'Scanner', (asked, answer) => {
      const text = document.createElement('textarea');
      text.rows = 5;
      text.value = JSON.stringify({ site_code: 'DEMO', username: 'demo' }, null, 2);
      const label = document.createElement('label');
      label.append("The QR code's text ", text);
      return [
        paragraph(asked),
        label,
        button('Scan it', () => answer(text.value), 'main'),
        button('Close', () => answer(null)),
      ];
    });
  }

  private _show<Asked, Answer>(
    question: Question<Asked, Answer>,
    title: string,
    controls: (asked: Asked, answer: (answer: Answer) => void) => HTMLElement[],
  ): void {
    const dialog = document.createElement('dialog');
    dialog.setAttribute('aria-label', title);
    // A question waits for its answer.
    dialog.addEventListener('cancel', event => event.preventDefault());
    this._root.append(dialog);

    question.watch(() => {
      const { asked } = question;
      dialog.close();
      if (asked === undefined) return;
      const heading = document.createElement('h2');
      heading.textContent = title;
      dialog.replaceChildren(heading, ...controls(asked, answer => question.answer(answer)));
      dialog.showModal();
    });
  }
}

function cameraControls(
  asked: PictureOptions,
  answer: (answer: string | CaptureError) => void,
): HTMLElement[] {
  return [
    button(
      asked.source === 'camera' ? 'Take a picture' : 'Choose the sample',
      () => answer(drawPicture(asked)),
      'main',
    ),
    fileChooser('A picture of this computer', 'image/*', async file =>
      answer(await scalePicture(file, asked)),
    ),
    ...failureControls(answer),
  ];
}

function failureControls(answer: (answer: CaptureError) => void): HTMLElement[] {
  return [
    button('Camera not allowed', () => answer({ code: 2, message: 'The user said no' })),
    button('Camera fails', () => answer({ code: 3, message: 'The camera has failed' })),
    button('Cancel', () => answer({ code: 1, message: 'Nothing was taken' })),
  ];
}

function videoControls(answer: (answer: Omit<VideoFile, 'inGallery'> | CaptureError) => void): HTMLElement[] {
  const film = (data: Blob, duration: number) => answer({ name: `VID_${Date.now()}.mp4`, data, duration });
  return [
    button('Record a second', async () => film(await recordVideo(), 1), 'main'),
    button('Record 21 MB', () => film(new Blob([new Uint8Array(21 * 2 ** 20)], { type: 'video/mp4' }), 59)),
    fileChooser('A video of this computer', 'video/*', async file => {
      const { duration } = await videoOf(file);
      film(file, duration);
    }),
    ...failureControls(answer),
  ];
}

function fileChooser(text: string, accept: string, take: (file: File) => void): HTMLElement {
  const chooser = Object.assign(document.createElement('input'), { type: 'file', accept });
  chooser.addEventListener('change', () => {
    const [file] = chooser.files ?? [];
    if (file) take(file);
  });
  const label = document.createElement('label');
  label.append(`${text} `, chooser);
  return label;
}

function paragraph(text: string): HTMLElement {
  const element = document.createElement('p');
  element.textContent = text;
  return element;
}

function button(text: string, onClick: () => void, style = ''): HTMLElement {
  const element = document.createElement('button');
  element.type = 'button';
  element.className = style;
  element.textContent = text;
  element.addEventListener('click', onClick);
  return element;
}
