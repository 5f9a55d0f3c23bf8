import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { offerRetry } from '../app/requests/insist';
import { signedInApp } from '../testing/signedInApp';
import { dialogPage, markup } from '../ui';
import { TeamSelectors } from './TeamSelectors';

test('who goes back from another failure than that of the teams can use the list', async () => {
  const { app, hospital } = await signedInApp();
  app.openPage(dialogPage({ title: 'Patients' }, markup`<p>List</p>`));
  const isDisabled = vi.fn();
  app.mediator.add('List', { onNavPanelReload: isDisabled });
  await hospital.fail('/facility/list/get', { status: 503 });
  const onChanged = () => {};
  const teams = new TeamSelectors(app, { onChanged, onFirstLoaded: onChanged, onPageClosed: onChanged });
  void offerRetry(app, 'timeout');
  teams._renderSelectors();
  await expect.poll(() => app.listNetworkErrorDialogs).toHaveLength(2);
  await page.getByRole('button', { name: 'Go back' }).click();
  await expect.poll(() => isDisabled.mock.calls).toEqual([[false]]);
  expect(app.session.ended).toBe(false);
});
