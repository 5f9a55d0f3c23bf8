import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { drawPicture } from '../../../demo/phone/pictures';
import { SimulatedPhone } from '../../../demo/phone/SimulatedPhone';
import { simulatedShell } from '../../../demo/phone/simulatedShell';
import { type SignedInApp, signedInApp } from '../../testing/signedInApp';
import { markup, pages, sanitise } from '../../ui';
import type { DAXELMobile } from '../DAXELMobile';
import { DMAvatar } from './DMAvatar';

let app: DAXELMobile;
let hospital: SignedInApp['hospital'];
const phone = new SimulatedPhone('iOS');

beforeEach(async () => {
  window.DAXELShell = simulatedShell(phone);
  ({ app, hospital } = await signedInApp());
  const panel = markup`
    <div class="ui-page"><img data-media="/user/1001/avatar" alt="Mine"><img data-media="/user/1002/avatar" alt="Hers"></div>`;
  pages.show(panel.toElement());
  app._jqmEnhance(document.body);
  new DMAvatar(app).open();
});
afterEach(() => {
  delete window.DAXELShell;
});

const save = page.getByRole('button', { name: 'Save' });
const address = (alt: string) => document.querySelector<HTMLImageElement>(`[alt=${alt}]`)?.src;

test('a new picture is shown, saved once, and taken over wherever the user appears', async () => {
  const hers = address('Hers');
  await page.getByRole('button', { name: 'Camera' }).click();
  await phone.camera.answer({ code: 1, message: 'Nothing was taken' });
  await expect.element(save).toBeDisabled();
  await page.getByRole('button', { name: 'Gallery' }).click();
  expect(phone.camera.asked).toMatchObject({ source: 'library', width: 144, height: 144, edit: true });
  const picture = drawPicture({ width: 144, height: 144 });
  await phone.camera.answer(picture);

  const lift = await hospital.fail('POST /user/:id/avatar', { status: 503 });
  await save.click();
  await expect.element(page.getByText('Failed to upload image.')).toBeVisible();
  await lift();
  await save.click();
  await expect.element(page.getByText('Your avatar has been saved.')).toBeVisible();
  await expect.element(save).toBeDisabled();
  expect(await hospital.received('POST /user/:id/avatar')).toContainEqual({ image_data: picture });
  expect(address('Mine')).toMatch(/\/user\/1001\/avatar\?session_id=.+&session_key=.+&_=\d+$/);
  expect(address('Hers')).toBe(hers);

  app.goBack();
  new DMAvatar(app).open();
  const shown = document.querySelector<HTMLImageElement>('.k7r-dm-avatar-picture > img');
  expect(shown?.src).toBe(address('Mine'));
});

test('a picture that is chosen while the one before is being saved can still be saved', async () => {
  const choose = async (width: number) => {
    await page.getByRole('button', { name: 'Gallery' }).click();
    await phone.camera.answer(drawPicture({ width, height: 144 }));
  };
  const answer = await hospital.fail('POST /user/:id/avatar', { silent: true });
  await choose(144);
  await save.click();
  app.hideLoad(); // its user goes on without waiting
  await choose(100);
  await answer();
  await expect.element(page.getByText('Your avatar has been saved.')).toBeVisible();
  await expect.element(save).toBeEnabled();
});

test('who has no picture yet gets an icon', async () => {
  await vi.waitFor(() => expect(document.querySelector<HTMLElement>('[alt=Hers]')?.hidden).toBe(true));
  expect(document.querySelector<HTMLElement>('[alt=Mine]')?.hidden).toBe(false);
});

test('foreign markup can not have a picture loaded, with access to this server, from another', () => {
  app.daxelApiUrl = 'https://server.example.org';
  const message = sanitise('<p><img data-media="@example.com/picture" alt="Theirs"></p>').toElement();
  app._jqmEnhance(message);
  expect(message.querySelector('img')?.src).toBe('');
});
