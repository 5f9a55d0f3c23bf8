import { expect, onTestFinished, test, vi } from 'vitest';
import { signedInApp } from '../testing/signedInApp';
import { DMVoiceButton } from './DMVoiceButton';

test('what is said never travels where it can be overheard', async () => {
  const { app } = await signedInApp();
  const connect = vi.spyOn(window, 'WebSocket');
  window.voiceServerUrl = 'ws://voice.example.org';
  onTestFinished(() => {
    connect.mockRestore();
    window.voiceServerUrl = undefined;
  });
  const button = new DMVoiceButton(app);
  document.body.append(button.render());
  button.jqDom.click();
  expect(button.data.active_recording).toBe(false);
  expect(connect).not.toHaveBeenCalled();
});
