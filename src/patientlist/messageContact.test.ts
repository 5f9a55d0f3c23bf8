import { expect, onTestFinished, test, vi } from 'vitest';
import { DMContactProvider } from '../contacts/DMContactProvider';
import { registerScreens } from '../start';
import { samplePatient } from '../testing/samples';
import { signedInApp } from '../testing/signedInApp';
import { dialogPage, markup } from '../ui';
import { contactsOf, messageContact } from './messageContact';

registerScreens({ DMContactProvider });

const nobody = { assign_parent_entity_id: 0 };
const ashgrove = { assign_parent_entity_id: 2001, assign_name: 'Ashgrove, Lena' };
const marisanto = { assign_parent_entity_id: 2004, assign_name: 'Marisanto, Paula' }; // no message reaches her

test.each([
  ['the one whom the list names', marisanto, [ashgrove, marisanto], marisanto],
  ['who holds it by now, where the list names nobody', nobody, [ashgrove, nobody], ashgrove],
])(
  'of several who share the role of primary contact, %s is reached',
  async (_case, listed, covering, reached) => {
    const { app, hospital } = await signedInApp();
    app.openPage(dialogPage({ title: 'Patients' }, markup`<div></div>`));
    const open = vi.spyOn(DMContactProvider.prototype, 'open').mockResolvedValue();
    onTestFinished(() => open.mockRestore());
    const role = {
      role_id: 51,
      role_type: 'PRIMARY_CONTACT',
      role_name: 'Primary Contact',
      team_role_reltn_id: 3151,
    };
    const row = samplePatient({ roles: [{ ...role, ...listed }] });
    const { team_id, sub_team_id } = row;
    const roles = covering.map(it => ({ ...role, ...it }));
    const body = { status: 'OK', data: { k7r_data_out: { teams: [{ team_id, sub_team_id, roles }] } } };
    await hospital.fail('/team/coverage/get', { status: 200, body });
    const [contact] = contactsOf(row, [], app.userId);
    if (contact) await messageContact(app, row, contact);
    expect(open.mock.contexts).toMatchObject([{ data: { provider: { full_name: reached.assign_name } } }]);
  },
);
