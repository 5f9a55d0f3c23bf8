import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { drawPicture } from '../../demo/phone/pictures';
import { SimulatedPhone } from '../../demo/phone/SimulatedPhone';
import { simulatedShell } from '../../demo/phone/simulatedShell';
import { camera } from '../phone';
import { signedInApp } from '../testing/signedInApp';
import { closeToast } from '../ui';
import { DMConversationFooter } from './DMConversationFooter';

const phone = new SimulatedPhone('Android');
const film = (megabytes = 0.01, name = `VID_${Date.now()}.mp4`) => ({
  name,
  data: new Blob([new Uint8Array(megabytes * 2 ** 20)], { type: 'video/mp4' }),
  duration: 3,
});

beforeAll(async () => {
  window.DAXELShell = simulatedShell(phone);
  await new Promise<void>(ready => void phone.on('ready', ready));
  return () => {
    delete window.DAXELShell;
  };
});

async function open() {
  const { app, hospital } = await signedInApp();
  const composer = new DMConversationFooter(app, { conversation_id: 601, title: 'CALDERWICK, IMOGEN' });
  const element = document.createElement('div');
  element.className = 'ui-page';
  element.append(composer.render());
  app.openPage(element);
  closeToast(); // it would lie over the composer
  onTestFinished(() => composer.destroy());
  const record = async (answer: Parameters<typeof phone.videos.camera.answer>[0]) => {
    await page.getByRole('button', { name: 'Record a video' }).click();
    await phone.videos.camera.answer(answer);
    await expect.element(page.getByRole('button', { name: 'Record a video' })).toBeVisible();
  };
  const send = async (text: string) => {
    closeToast();
    await page.getByRole('textbox', { name: 'Message' }).fill(text);
    await page.getByRole('button', { name: 'Send' }).click();
  };
  return { app, hospital, composer, record, send };
}

const removeVideo = () => page.getByRole('button', { name: 'Remove video' });

test.each([
  ['is cancelled', { code: 1, message: '' } as const, 'Video recording cancelled by user.'],
  ['is not allowed', { code: 2, message: '' } as const, 'permission to access the camera'],
  ['fails', { code: 3, message: '' } as const, 'failed to capture image or sound'],
  ['brings too much', film(20.5), 'Recorded video exceeds size limit.'],
])(
  'a recording that %s is told, leaves what is attached, and no file on the phone',
  async (_what, answer, told) => {
    const { composer, record } = await open();
    composer.data.image_data = drawPicture({ width: 40, height: 30 });
    await record(answer);
    await expect.element(page.getByText(told)).toBeVisible();
    await expect.element(page.getByAltText('Attached photo')).toBeVisible();
    expect(phone.videos.files).toEqual([]);
  },
);

test('a video is out of the gallery at once, gives way to a photo, and ends with its page', async () => {
  const { composer, record } = await open();
  const text = page.getByRole('textbox', { name: 'Message' });
  await text.fill('Look at this');
  await record(film());
  await expect.element(removeVideo()).toBeVisible();
  await expect.element(text).toHaveValue('Look at this');
  expect(phone.videos.files).toMatchObject([{ inGallery: false }]);

  const takePhoto = page.getByRole('button', { name: 'Take a photo' });
  await takePhoto.click();
  await phone.camera.answer({ code: 2, message: 'The user said no' });
  await expect.element(page.getByText('permission to access the camera')).toBeVisible();
  await expect.element(removeVideo()).toBeVisible();
  await takePhoto.click();
  expect(phone.camera.asked).toMatchObject({ source: 'camera', width: 1600, height: 1600 });
  await phone.camera.answer(drawPicture({ width: 40, height: 30 }));
  await expect.element(page.getByAltText('Attached photo')).toBeVisible();
  await expect.element(removeVideo()).not.toBeInTheDocument();
  composer.destroy();
  await expect.poll(() => phone.videos.files).toEqual([]);
});

test('no message goes without the video that has just been recorded for it', async () => {
  const { hospital, record, send } = await open();
  let isReady = () => {};
  const { videos } = camera();
  const keep = videos.keep.bind(videos);
  const slow = vi.spyOn(videos, 'keep').mockImplementation(async video => {
    await new Promise<void>(resolve => {
      isReady = resolve;
    });
    return keep(video);
  });
  onTestFinished(() => slow.mockRestore());
  const recording = record(film());
  await vi.waitFor(() => expect(slow).toHaveBeenCalled());
  await send('See how he walks');
  await expect.element(page.getByText('The video is not ready yet.')).toBeVisible();
  isReady();
  await recording;
  await expect.element(removeVideo()).toBeVisible();
  await send('See how he walks');
  await expect.element(removeVideo()).not.toBeInTheDocument();
  expect(await hospital.received('/message/create')).toMatchObject([{ message_type: 'VIDEO' }]);
});

test('no message goes without the photo that the phone is still handing over', async () => {
  const { hospital, send } = await open();
  await page.getByRole('button', { name: 'Take a photo' }).click();
  await send('See this wound');
  await expect.element(page.getByText('The photo is not ready yet.')).toBeVisible();
  await phone.camera.answer(drawPicture({ width: 40, height: 30 }));
  await expect.element(page.getByAltText('Attached photo')).toBeVisible();
  await send('See this wound');
  await expect.element(page.getByAltText('Attached photo')).not.toBeInTheDocument();
  expect(await hospital.received('/message/create')).toMatchObject([{ message_type: 'PHOTO' }]);
});

test('without a connection text and video stay, and go out with the next tap, once', async () => {
  const { hospital, record, send } = await open();
  await record(film());
  for (const resource of ['POST /video', '/message/create'] as const) {
    const lift = await hospital.fail(resource, { cut: true });
    await send('See how he walks');
    await expect.element(page.getByText(/^Failed to (upload video|send message)/)).toBeVisible();
    await expect.element(removeVideo()).toBeVisible();
    expect(phone.videos.files).toHaveLength(1);
    await lift();
  }
  await send('See how he walks');
  await expect.element(removeVideo()).not.toBeInTheDocument();
  await vi.waitFor(() => expect(phone.videos.files).toEqual([]));
  expect((await hospital.received('/message/create')).at(-1)).toMatchObject({
    message_type: 'VIDEO',
    attachments: [{ media_type: 'VIDEO' }],
  });
});

test('an upload whose answer names no medium has failed', async () => {
  const { hospital, composer, send } = await open();
  composer.data.image_data = drawPicture({ width: 40, height: 30 });
  await hospital.fail('POST /photo', { status: 200, body: { media_type: 'PHOTO' } });
  await send('The wound today');
  await expect.element(page.getByText('Failed to upload photo.')).toBeVisible();
  expect(await hospital.received('/message/create')).toEqual([]);
});

test.each([
  ['is taken away, the message stays here', 'See how he walks', 0],
  ['is taken away from the next message, the one before still goes', 'Pulse 80', 1],
])('when a video that is being uploaded %s', async (_what, text, count) => {
  const { hospital, composer, record, send } = await open();
  await record(film());
  const answer = await hospital.fail('POST /video', { silent: true, times: 1 });
  await send('See how he walks');
  const area = composer.jqDom.querySelector('textarea');
  if (area) area.value = text;
  area?.dispatchEvent(new Event('input'));
  composer.jqDom.querySelector<HTMLElement>('[data-action=removeVideo]')?.click();
  await expect.element(removeVideo()).not.toBeInTheDocument();
  expect(phone.videos.files).toHaveLength(count);
  await answer();
  await expect.poll(() => phone.videos.files).toEqual([]);
  await expect.element(page.getByRole('textbox', { name: 'Message' })).toHaveValue(text);
  expect(await hospital.received('/message/create')).toHaveLength(count);
});
