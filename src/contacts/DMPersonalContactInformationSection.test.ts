import { expect, test } from 'vitest';
import { ask } from '../app/requests/ask';
import type { UserPrefs } from '../app/session/sessionResources';
import { signedInApp } from '../testing/signedInApp';
import { DMPersonalContactInformationSection } from './DMPersonalContactInformationSection';

test.each<[UserPrefs['pager_verified'], string]>([
  [undefined, 'NO'],
  ['YES', 'YES'],
])('a number whose proof is stored as %s is saved as verified: %s', async (pager_verified, saved) => {
  const { app, hospital } = await signedInApp();
  app.config = await ask(app, '/config/get', {});
  app.userPrefs = { pager: '5550001001', carrier: '@beeps.example', paging_enabled: 'NO', pager_verified };
  const section = new DMPersonalContactInformationSection(app);
  document.body.append(section.render());
  await section.whenReady();
  expect(section.jqDom.textContent).toContain('Save changes');
  section.jqDom.querySelector<HTMLInputElement>('[role="switch"]')?.click();
  await section.saveChanges();
  expect(await hospital.received('/user/prefs/update')).toMatchObject([
    { pager: '5550001001', pager_verified: saved, paging_enabled: 'YES', carrier: '@beeps.example' },
  ]);
});
