import { expect, onTestFinished, test, vi } from 'vitest';
import { registerScreens } from '../start';
import { DMTeamSecurityWarn } from '../teams/DMTeamSecurityWarn';
import { signedInApp } from '../testing/signedInApp';
import { closeToast, markup, pages, showToast } from '../ui';
import { DMHandoffBanner } from './DMHandoffBanner';

registerScreens({ DMTeamSecurityWarn });

type Data = Partial<ConstructorParameters<typeof DMHandoffBanner>[1]>;

async function showBanner({ prefs = {}, data = {} as Data, encntr_id = 6104 } = {}) {
  const { app, hospital } = await signedInApp();
  Object.assign(app.userPrefs, prefs);
  const banner = new DMHandoffBanner(app, { person_id: 5104, encntr_id, ...data });
  document.body.append(banner.render());
  const text = () => {
    banner.flush();
    return (banner.jqDom.textContent ?? '').replace(/\s+/g, ' ');
  };
  const press = (selector: string) => {
    banner.jqDom.querySelector<HTMLElement>(selector)?.click();
    return text();
  };
  return { app, hospital, banner, text, press };
}

test('the banner tells who it is; a site may add its own lines, but no scripts', async () => {
  const { banner, text, press } = await showBanner({ data: { show_more_details_content_as_popup: false } });
  await banner.whenReady();
  expect(text()).toContain('DELAVECHIA, ORLANDO 59y M');
  expect(text()).toContain('4E 16-A - Medicine');

  const { custom_fields } = banner._data.patient_data_demographic;
  custom_fields.push({ field_name: 'Code', field_value: '<i onclick="alert(1)">x</i><img src="x">' });
  expect(press('.k7r-dm-handoff-banner-more')).toMatch(/MRN: *\d+.*IsolationContact precautions.*Codex/);
  expect(banner.jqDom.querySelector('dd b')?.textContent).toBe('Contact');
  expect(banner.jqDom.querySelector('[onclick], [src]')).toBeNull();
  expect(press('.k7r-dm-handoff-banner-more')).not.toContain('MRN');
});

test.each(['100%', '200%'])(
  'what stands below the banner stays in its place when the patient has come: %s',
  async size => {
    document.documentElement.style.fontSize = size;
    onTestFinished(() => {
      document.documentElement.style.fontSize = '';
    });
    const data = { listed_name: 'BIRCHLEY, TOMAS' };
    const { banner, text } = await showBanner({ data, encntr_id: 6102 });
    const header =
      markup`<div class="ui-page ui-active"><header class="ui-header"></header></div>`.toElement();
    document.body.append(header);
    header.firstElementChild?.append(banner.jqDom);
    const { height } = banner.jqDom.getBoundingClientRect();
    await banner.whenReady();
    expect(text()).toContain('RESUSCITATION');
    expect(banner.jqDom.getBoundingClientRect().height).toBe(height);
    header.remove();
  },
);

test('a failed load is told and can be repeated', async () => {
  const { hospital, banner, text, press } = await showBanner({ encntr_id: 1 }); // nobody's
  await banner.whenReady();
  expect(text()).toContain('Unable to load patient data.');
  Object.assign(banner._data, { encntr_id: 6104 });
  press('.k7r-dm-handoff-banner-error');
  await vi.waitFor(() => expect(text()).toContain('DELAVECHIA'));
  expect(await hospital.received('/pt_data/demographics/get')).toHaveLength(2);
});

test('a message leaves free whose chart it is, also when the patient could not be loaded', async () => {
  const { banner } = await showBanner({ data: { listed_name: 'BIRCHLEY, TOMAS' }, encntr_id: 1 });
  await banner.whenReady();
  const chart = markup`
    <div class="ui-page"><header class="ui-header"><h1 class="ui-unseen">Handoff</h1></header></div>`.toElement();
  chart.firstElementChild?.append(banner.jqDom);
  pages.show(chart, { transition: 'none' });
  onTestFinished(() => chart.remove());
  showToast('Failed to retrieve input data.', { kind: 'error' });
  const toast = document.querySelector('.ui-toast')?.getBoundingClientRect();
  expect(toast?.top).toBeGreaterThan(banner.jqDom.getBoundingClientRect().bottom);
  closeToast();
});

test('who may not write reads why, in the place of the code status', async () => {
  const secured = { prefs: { team_read_only_sec: 1 }, encntr_id: 6102 };
  const { app, banner, text, press } = await showBanner(secured);
  await banner.whenReady();
  expect(text()).toContain('This content is read-only.');
  expect(text()).not.toContain('RESUSCITATION');
  expect(press('.k7r-dm-handoff-banner-read-only p button')).toContain('Team Security');
  expect(press('[data-close]')).not.toContain('Team Security');
  app.mediator.broadcast('UserJoinTeam');
  expect(text()).not.toContain('read-only');
  expect(text()).toContain('RESUSCITATION');
});
