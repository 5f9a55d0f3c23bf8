import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../screens';
import { phoneStorage } from '../../app/device/phoneStorage';
import { ask } from '../../app/requests/ask';
import { parseRecord } from '../../app/requests/reading';
import type { SiteConfig, UserPrefs } from '../../app/session/sessionResources';
import { preferredVendor } from '../../inboxitems/preferredVendor';
import { answerBy } from '../../testing/answerBy';
import { signedInApp } from '../../testing/signedInApp';
import { DMInboxPage } from '../DMInboxPage';
import { DMInboxSettings } from './DMInboxSettings';

/** Of a user who has been here before. */
const known: UserPrefs = {
  mobile_message_center_folders_selected: 'notify,results',
  user_already_set_sound_settings_ind: 1,
};

async function settingsOf(prefs: UserPrefs = {}, config?: SiteConfig) {
  const { app, hospital } = await signedInApp();
  onTestFinished(() => phoneStorage.clear());
  await ask(app, '/user/prefs/update', { ...known, ...prefs });
  app.userPrefs = await ask(app, '/user/prefs/get', {});
  if (config) {
    const body = { status: 'OK', data: { k7r_data_out: config } };
    await hospital.fail('/config/get', { status: 200, body });
  }
  const inbox = document.createElement('div');
  inbox.className = 'ui-page';
  inbox.textContent = 'The inbox';
  app.openPage(inbox);
  const follow = vi.fn();
  app.mediator.add('Test', { onInboxSettingsChange: follow });
  return {
    app,
    hospital,
    follow,
    opens: () => app.openPage(new DMInboxSettings(app).render(), null, true),
    /** Since the page was opened. */
    stored: async () => (await hospital.received('/user/prefs/update')).slice(1),
  };
}

async function openSettings(...of: Parameters<typeof settingsOf>) {
  const settings = await settingsOf(...of);
  settings.opens();
  return settings;
}

const open = (group: string) => page.getByRole('heading', { name: group }).click();
const save = () => page.getByRole('button', { name: 'Save Settings' }).click();
const choose = async (list: RegExp, option: string) => {
  await page.getByRole('button', { name: list }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
};
const shows = (text: string) => expect.element(page.getByText(text)).toBeVisible();

test('who goes back without saving reads which settings are lost, and nothing after a save', async () => {
  const { app, opens } = await openSettings();
  const hint = page.getByText('You left the inbox settings before');
  await open('Notify Settings');
  await page.getByLabelText('Dismissed items.').click();
  await save();
  await shows('The inbox');
  expect(hint.query()).toBeNull();

  opens();
  await open('Notify Settings');
  await choose(/Critical notifications/, 'Triple bell alert');
  app.goBack();
  await expect.element(hint).toBeVisible();
  await shows('Sound Settings');
});

test('each part is stored by itself, and the lists that the page does not show stay as they were', async () => {
  const lists = { inbox_show_role: [{ id: 7 }], inbox_show_regarding: ['PATIENT'] };
  const { app, hospital, follow, stored } = await openSettings(lists);
  phoneStorage.setItem('k7r_dm_selected_message_center_folder', 'results');
  await open('Inbox Folder');
  await page.getByLabelText('results').click();
  await page.getByLabelText('orders').click();
  await page.getByLabelText(/^Bypass Select Team/).click();
  await open('Notify Settings');
  await page.getByLabelText('Dismissed items.').click();
  await choose(/^From how long ago/, 'Show within last 60 Days');
  await choose(/Critical notifications/, 'Triple bell alert');
  await open('Message Center Settings');
  await choose(/^Message Center Lookback/, 'Last 5 Days');
  await open('Secure Messaging/Calling');
  await page.getByLabelText('Voalte').click();
  await page.getByLabelText('Make a call').click();
  await save();
  await shows('The inbox');
  await shows('Settings saved.');
  const listed = {
    inbox_show_dismissed: 1,
    inbox_show_hours_back: 0,
    mobile_message_center_lookback_days: 5,
    ...lists,
  };
  expect(await stored()).toMatchObject([
    { mobile_message_center_folders_selected: 'notify,orders' },
    {
      file_name_sound_critical_notification: 'triple_bell_alert.wav',
      user_already_set_sound_settings_ind: 1,
    },
    { mobile_preffered_messaging_vendor: 2, mobile_preffered_messaging_action: 'call' },
    listed,
  ]);
  expect(await hospital.received('/inbox/settings/update')).toMatchObject([listed]);
  expect(app.userPrefs).toMatchObject({ ...listed, mobile_preffered_messaging_vendor: 2 });
  expect(follow).toHaveBeenCalledOnce();
  expect(phoneStorage.getItem('k7r_dm_bypass_team_config_open_quickview_inbox')).toBe('true');
  expect(phoneStorage.getItem('k7r_dm_selected_message_center_folder')).toBeNull();
});

test('until it is known what is stored nothing can be saved', async () => {
  const { app, hospital } = await signedInApp();
  const lift = await hospital.fail('/user/prefs/get', { status: 200, body: { status: 'OK', data: {} } });
  app.openPage(new DMInboxSettings(app).render(), null, true);
  await expect.element(page.getByRole('button', { name: 'Try Again' })).toBeVisible();
  expect(page.getByRole('button', { name: 'Save Settings' }).query()).toBeNull();
  await lift();
  expect(await hospital.received('/user/prefs/update')).toEqual([]);
  await page.getByRole('button', { name: 'Try Again' }).click();
  await expect.element(page.getByRole('button', { name: 'Save Settings' })).toBeVisible();
});

test.each([
  ['/user/prefs/update', 'file_name_sound_normal_notification', 2, 'Sound Settings; Dismissed items'],
  ['/inbox/settings/update', 'inbox_show_dismissed', 3, 'Dismissed items'],
  ['/user/prefs/update', 'inbox_show_dismissed', 4, 'Dismissed items'],
] as const)(
  'when %s with %s fails, the user reads what is not saved',
  async (resource, key, sent, unsaved) => {
    const { hospital, follow, stored } = await openSettings();
    await open('Inbox Folder');
    await page.getByLabelText('results').click();
    await open('Notify Settings');
    await page.getByLabelText('Dismissed items.').click();
    await page.getByLabelText(/^Play sound for normal/).click();
    const value = key === 'inbox_show_dismissed' ? 1 : 'default';
    const lift = await hospital.fail(resource, { status: 503, when: { [key]: value } });
    await save();
    await shows('Failed to save inbox settings.');
    await shows(`Not saved: ${unsaved}`);
    expect(await stored()).toHaveLength(sent);
    expect(follow).toHaveBeenCalledOnce(); // what is stored counts
    await lift();
    await save();
    await shows('Settings saved.');
    expect((await stored()).at(-1)).toMatchObject({ inbox_show_dismissed: 1 });
  },
);

test.each([false, true])(
  'a save whose answer is lost is none that has failed; stored as texts: %s',
  async asTexts => {
    const { app, hospital, opens } = await settingsOf();
    const keep = (_name: string, value: unknown) =>
      typeof value === 'number' || typeof value === 'boolean' ? String(Number(value)) : value;
    if (asTexts)
      answerBy(app, {
        '/user/prefs/get': async () =>
          parseRecord(
            JSON.stringify(Object.assign({}, ...(await hospital.received('/user/prefs/update'))), keep),
          ),
      });
    opens();
    await hospital.fail('/user/prefs/update', { lost: true });
    await open('Notify Settings');
    await page.getByLabelText('Dismissed items.').click();
    await save();
    await shows('Settings saved.');
  },
);

test('a server that stores numbers as texts shows, keeps and sends the same as any other', async () => {
  const { app, hospital } = await openSettings(
    parseRecord(
      '{"inbox_show_hours_back": "720", "mobile_message_center_lookback_days": "0", "inbox_show_dismissed": "1"}',
    ),
  );
  await open('Notify Settings');
  await expect.element(page.getByLabelText('Dismissed items.')).toBeChecked();
  await shows('Sent within last 30 days');
  await open('Message Center Settings');
  await shows('Last 90 Days');
  app.openPage(new DMInboxPage(app, { show_overlay: false }).render());
  const asked = async () => [
    (await hospital.received('/inbox/read')).at(-1)?.inbox_show_hours_back,
    (await hospital.received('/inbox/count/get')).at(-1)?.mobile_message_center_lookback_days,
  ];
  await expect.poll(asked).toEqual([720, 90]);
});

test('without a change the page stays, and the inbox is not loaded again', async () => {
  const { follow, stored } = await openSettings();
  await save();
  await shows('No Changes');
  expect(await stored()).toHaveLength(3);
  expect(follow).not.toHaveBeenCalled();
});

test("a new user's own choice is stored after what the page stores for everybody", async () => {
  const { app, hospital, opens, stored } = await settingsOf({
    mobile_message_center_folders_selected: '',
    user_already_set_sound_settings_ind: 0,
  });
  const answer = await hospital.fail('/user/prefs/update', { silent: true });
  opens();
  await open('Inbox Folder');
  await page.getByLabelText('results').click();
  await save();
  await ask(app, '/log_event', { event_class: 'TEST', event_text: 'later than the tap', event_type: 1 });
  const first = [
    { mobile_message_center_folders_selected: 'notify,results,documents,messages,orders' },
    {
      user_already_set_sound_settings_ind: true,
      play_notification_sound_ind: true,
      play_critical_notification_sound_ind: 1,
      file_name_sound_normal_notification: 'default',
      file_name_sound_critical_notification: 'default',
    },
  ];
  expect(await stored()).toMatchObject(first);
  await answer();
  await shows('Settings saved.');
  const chosen = { mobile_message_center_folders_selected: 'notify,documents,messages,orders' };
  expect((await stored()).slice(0, 3)).toMatchObject([...first, chosen]);
  expect(await ask(app, '/user/prefs/get', {})).toMatchObject(chosen);
});

test('a folder that the site has added since the sign-in is kept by a save of something else', async () => {
  phoneStorage.setItem('k7r_dm_previous_message_center_folders', 'notify,results,documents,messages');
  const { stored } = await openSettings();
  await open('Notify Settings');
  await page.getByLabelText('Dismissed items.').click();
  await save();
  await shows('Settings saved.');
  expect((await stored())[0]).toMatchObject({
    mobile_message_center_folders_selected: 'notify,results,orders',
  });
});

test('where the site has no message center, the folders stay as chosen, and the chart opens as wanted', async () => {
  const { stored } = await openSettings({}, { message_center_ind: 0, const_allow_change_sound_cr_notif: 0 });
  await open('Inbox Folder');
  expect(page.getByLabelText('notify').query()).toBeNull();
  await page.getByLabelText(/^Don't show the confirmation/).click();
  await open('Notify Settings');
  await expect.element(page.getByLabelText(/^Play sound for critical/)).toBeDisabled();
  await expect.element(page.getByRole('button', { name: /Critical notifications/ })).toBeDisabled();
  await open('Secure Messaging/Calling');
  await shows('WARNING:');
  await save();
  await shows('Settings saved.');
  expect(await stored()).toHaveLength(3);
  expect((await stored()).filter(it => 'mobile_message_center_folders_selected' in it)).toEqual([]);
  const key = 'k7r_dm_bypass_team_open_quickview_confirm_popup_dont_show_again';
  expect(phoneStorage.getItem(key)).toBe('true');
});

test('of two vendors for everybody the first counts, as in the alerts; one without a key has no picture', async () => {
  const vendor = { mobile_vendor_ind: 1, def_inbox_vendor_ind: 1, available_actions: 'call' };
  const vendors = [
    { ...vendor, vendor_id: 5, vendor_name: '<i>First</i>' },
    { ...vendor, vendor_id: 6, vendor_name: 'Second', vendor_key: 'VOCERA' },
  ];
  const { app, stored } = await openSettings({}, { vendors });
  await open('Secure Messaging/Calling');
  await expect.element(page.getByLabelText('<i>First</i>')).toBeChecked();
  const inAlerts = preferredVendor(app.config, app.userPrefs);
  expect(document.querySelectorAll('.k7r-dm-inbox-vendor-settings img')).toHaveLength(1);
  await save();
  await shows('No Changes');
  expect((await stored()).at(-1)).toMatchObject({
    mobile_preffered_messaging_vendor: 5,
    mobile_preffered_messaging_action: 'call',
  });
  expect(preferredVendor(app.config, app.userPrefs)).toEqual(inAlerts);
});
