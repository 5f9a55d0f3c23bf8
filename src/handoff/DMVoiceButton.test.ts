import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { signedInApp } from '../testing/signedInApp';
import { DMVoiceButton } from './DMVoiceButton';

test.each([
  ['what is said never travels where it can be overheard', 'ws://voice.example.org', 'something went wrong'],
  ['without a microphone nobody is listened to', 'wss://voice.example.org', 'need a phone'],
])('%s', async (_title, address, told) => {
  const { app } = await signedInApp();
  const connect = vi.spyOn(window, 'WebSocket');
  window.voiceServerUrl = address;
  onTestFinished(() => {
    connect.mockRestore();
    window.voiceServerUrl = undefined;
  });
  const button = new DMVoiceButton(app);
  document.body.append(button.render());
  button.jqDom.click();
  expect(button.data.active_recording).toBe(false);
  expect(connect).not.toHaveBeenCalled();
  await expect.element(page.getByText(told)).toBeVisible();
});
