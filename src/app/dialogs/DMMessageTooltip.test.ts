import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { DAXELMobile } from '../DAXELMobile';
import { DMMessageTooltip } from './DMMessageTooltip';

test('the bar names the step that the start-up is in', async () => {
  const app = new DAXELMobile('https://registration.example.org', '4.10.0', '', '');
  const tooltip = new DMMessageTooltip(app);
  onTestFinished(() => tooltip.destroy());
  document.body.append(tooltip.render());
  const bar = page.getByRole('status');
  await expect.element(bar).toHaveTextContent('Made by DAXEL');

  app.mediator.broadcast('AppIsValidatingSiteCode');
  await expect.element(bar).toHaveTextContent('Validating Site Code...');
  app.mediator.broadcast('AppIsStarting');
  await expect.element(bar).toHaveTextContent('Starting App...');
  tooltip.data.message_status = 6;
  await expect.element(bar).toHaveTextContent(/^$/);
  app.mediator.broadcast('HideMessageTooltip');
  await expect.element(bar).toHaveTextContent('Made by DAXEL');

  const second = new DMMessageTooltip(app);
  tooltip.destroy();
  app.mediator.broadcast('AppIsStarting');
  expect(second.data.message_status).toBe(5);
  second.destroy();
  expect(app.mediator.has('DMMessageTooltip')).toBe(false);
});
