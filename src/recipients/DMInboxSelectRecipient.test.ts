import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../screens';
import { answerBy } from '../testing/answerBy';
import { signedInApp } from '../testing/signedInApp';
import type { CoverageKind } from './coverageRows';
import { DMInboxSelectRecipient } from './DMInboxSelectRecipient';
import type { EntityToken } from './EntityToken';

const person = (id: number, name: string): EntityToken => ({
  parent_entity_name: 'PROVIDER',
  parent_entity_id: id,
  display_name: name,
});

interface Opening {
  recipients?: EntityToken[];
  encntr_id?: number;
  kinds?: CoverageKind[];
}

async function openRecipients({ kinds, ...data }: Opening = {}) {
  const { app, hospital } = await signedInApp();
  app.userPrefs = { facility_list: [{ code: '101,102', name: 'Main Campus' }] };
  const notify = vi.spyOn(app, 'showNotification');
  const saved = vi.fn<(recipients: EntityToken[]) => void>();
  const caller = document.createElement('div');
  caller.className = 'ui-page';
  app.openPage(caller);
  const open = () =>
    app.openPage(new DMInboxSelectRecipient(app, saved, structuredClone(data), kinds).render(), null, true);
  open();
  return { app, hospital, notify, saved, open, caller };
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name: string) => page.getByRole('checkbox', { name, exact: true });

const names = (recipients: EntityToken[] | undefined) => recipients?.map(({ display_name }) => display_name);

test('who is chosen by name is ticked wherever they hold a role, and the other way round', async () => {
  const { notify, saved } = await openRecipients();
  const row = page.getByRole('checkbox', { name: /Ashgrove/ });
  const top = () => Math.round(row.element().getBoundingClientRect().top);
  await expect.element(row).toBeVisible();
  await expect.poll(() => document.getAnimations()).toEqual([]); // the page stands still
  const before = top();
  await row.click();
  await page.getByRole('checkbox', { name: /Orvelle/ }).click();
  await page.getByRole('checkbox', { name: /Ravensholt/ }).click();
  expect(top(), 'nobody else comes under the finger').toBe(before);
  await button("Remove D'Orvelle, Marc").click();
  await button('Remove Ravensholt-Vey, Ida').click();
  await button('Coverage').click();
  await button('Medicine').click();
  await button('Medicine Blue').click();
  await expect.element(box('Ashgrove, Lena').first()).toBeChecked();
  await box('Team Attending').click();
  expect(String(notify.mock.lastCall?.[0])).toContain('will not receive your message');
  await box('Team Attending').click();
  await box('Night Coverage').click();
  await box('Ashgrove, Lena').first().click();
  await expect.element(button('Remove Ashgrove, Lena')).not.toBeInTheDocument();
  await button('Save').click();
  expect(saved.mock.calls).toEqual([
    [
      [
        {
          parent_entity_name: 'TEAM_ROLE',
          parent_entity_id: 3153,
          display_name: 'Medicine Blue - Night Coverage',
        },
      ],
    ],
  ]);
});

test('a service stands for the roles and people below it, and opens to them only while it is not chosen', async () => {
  const { notify, saved } = await openRecipients({ recipients: [person(2001, 'Ashgrove, Lena')] });
  await button('Coverage').click();
  await button('Medicine').click();
  await box('Medicine Gold').click();
  await box('Medicine').click();
  await expect.element(button('Remove Medicine - Medicine Gold')).toBeVisible();
  await button('Medicine').click();
  expect(notify.mock.lastCall?.[0]).toContain('You must unselect the service');
  await expect.element(button('Medicine Blue')).not.toBeInTheDocument();
  await button('Save').click();
  expect(names(saved.mock.lastCall?.[0])).toEqual(['Medicine - Medicine Gold', 'Medicine']);
});

test('who chooses a team that the message reaches nobody of is told so', async () => {
  const { app, notify, open } = await openRecipients();
  const team = (name: string, code: number, mobile_messaging_enabled_ind: number) => {
    const holder = {
      assign_parent_entity_id: code,
      assign_name: `${name}, Jun`,
      mobile_messaging_enabled_ind,
    };
    const roles = [{ role_name: 'On Call', team_role_reltn_id: code, assignments: [holder] }];
    return { name, code, parent_name: name, parent_code: code, roles };
  };
  const services = [{ name: 'Medicine', code: 9, teams: [team('Blue', 2001, 1), team('Nights', 2002, 0)] }];
  answerBy(app, { '/team_service/summary/get': () => ({ facilities: [{ name: 'Main Campus', services }] }) });
  app.goBack();
  open();
  await button('Coverage').click();
  await button('Medicine').click();
  await box('Blue').click();
  expect(notify).not.toHaveBeenCalled();
  await box('Nights').click();
  expect(String(notify.mock.lastCall?.[0])).toContain('no providers assigned to <b>Medicine - Nights</b>');
});

test('where only people can be chosen, services, teams and roles lead to them', async () => {
  const { notify, saved } = await openRecipients({ kinds: ['PROVIDER'] });
  await button('Coverage').click();
  await button('Medicine').click();
  await button('Medicine Blue').click();
  await expect.element(page.getByText('Night Coverage')).toBeVisible();
  for (const name of ['Medicine', 'Medicine Blue', 'Night Coverage'])
    expect(box(name).elements(), name).toEqual([]);

  await page
    .getByRole('button', { name: /^Marisanto, Paula/ })
    .first()
    .click();
  expect(notify.mock.lastCall?.[0]).toBe('Marisanto, Paula does not have mobile messaging enabled.');
  await box('Kestrelby, Jun').first().click();
  await button('Save').click();
  expect(saved.mock.lastCall?.[0]).toEqual([person(2003, 'Kestrelby, Jun')]);
});

test('those who care for the patient are offered first', async () => {
  const { saved } = await openRecipients({ encntr_id: 6101 });
  await button('Coverage').click();
  await expect.element(page.getByText('Coverage for ABERNALD, ROSALIND:')).toBeVisible();
  await box('Night Coverage').click();
  await button('Save').click();
  expect(names(saved.mock.lastCall?.[0])).toEqual(['Medicine Blue - Night Coverage']);
});

test('a role that reaches nobody for the patient says so above colleagues who hold it for others', async () => {
  const { notify } = await openRecipients({ encntr_id: 6101 });
  await button('Coverage').click();
  await button('Medicine').click();
  await button('Medicine Blue').click();
  await button('Team Attending Reaches nobody for this patient').click();
  expect(String(notify.mock.lastCall?.[0])).toMatch(/^For this patient there are no providers assigned to/);
});

test('those who care for the patient are offered also when the hospital leaves out the name', async () => {
  const { app, open } = await openRecipients({ encntr_id: 6101 });
  const roles = [{ role_name: 'On Call', team_role_reltn_id: 7, assign_person_id: 2001 }];
  answerBy(app, { '/team/coverage/get': () => ({ teams: [{ service_name: 'Medicine', roles }] }) });
  app.goBack();
  open();
  await button('Coverage').click();
  await expect.element(page.getByText('Coverage:')).toBeVisible();
  await expect.element(page.getByText('On Call')).toBeVisible();
});

test('a role that nobody holds for the patient can be chosen as soon as it is known that somebody stands in', async () => {
  const { app, open } = await openRecipients({ encntr_id: 6101 });
  const role = { role_name: 'On Call', team_role_reltn_id: 7 };
  const roles = [{ ...role, default_provider_id: 2001, assign_mobile_messaging_enabled_ind: 1 }];
  const facilities = [{ name: 'Main Campus', services: [{ name: 'Medicine', teams: [{ roles }] }] }];
  let answer = (_summary: object) => {};
  const summary = new Promise<object>(resolve => {
    answer = resolve;
  });
  answerBy(app, {
    '/team/coverage/get': () => ({ teams: [{ facility_name: 'Main Campus', roles: [role] }] }),
    '/team_service/summary/get': () => summary,
  });
  app.goBack();
  open();
  await button('Coverage').click();
  await expect.element(page.getByText('No colleague covers it')).toBeVisible();
  answer({ facilities });
  await expect.element(box('On Call')).toBeVisible();
});

test('who goes back is asked whether the changed choice counts; without a change nothing is handed over', async () => {
  const { saved, caller, open } = await openRecipients({ recipients: [person(2001, 'Ashgrove, Lena')] });
  const isBack = () => expect.poll(() => caller.matches('.ui-active')).toBe(true);
  const pressBack = () =>
    document.querySelector('.ui-active')?.dispatchEvent(new Event('backkey', { cancelable: true }));
  await button('Back').click();
  await isBack();

  open();
  await button('Remove Ashgrove, Lena').click();
  pressBack();
  await button('Cancel').last().click();
  await button('Back').click();
  await button('No').click();
  await isBack();
  expect(saved).not.toHaveBeenCalled();

  open();
  await button('Remove Ashgrove, Lena').click();
  pressBack();
  await button('Yes').click();
  await isBack();
  expect(saved.mock.calls).toEqual([[[]]]);
});

test('when the coverage can not be loaded, it is offered to try again, and names can still be chosen', async () => {
  const { app, hospital, open } = await openRecipients({ encntr_id: 6101 });
  app.goBack();
  sessionStorage.clear();
  const lifts = [
    await hospital.fail('/team_service/summary/get', { status: 503 }),
    await hospital.fail('/team/coverage/get', { status: 503 }),
  ];
  open();
  await button('Coverage').click();
  await expect.element(button('Try Again')).toBeVisible();
  for (const lift of lifts) await lift();
  const answerLate = await hospital.fail('/team/coverage/get', { silent: true });
  await button('Try Again').click();
  await expect.poll(() => hospital.received('/team_service/summary/get')).toHaveLength(3);
  await new Promise(resolve => setTimeout(resolve, 300));
  expect(box('Medicine').query(), 'what comes late would move it').toBeNull();
  await answerLate();
  await expect.element(box('Medicine')).toBeVisible();
  await expect.element(page.getByText('Coverage for ABERNALD, ROSALIND:')).toBeVisible();
});
