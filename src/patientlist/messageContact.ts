import type { DAXELMobile } from '../app/DAXELMobile';
import { findForWish } from '../app/pages/wishes';
import { tryAsk } from '../app/requests/ask';
import { isOn } from '../app/requests/reading';
import { readCoverage } from '../contacts/coverage';
import { openContact } from '../contacts/openContact';
import { openNewConversation } from '../conversations/openNewConversation';
import type { EntityToken } from '../recipients/EntityToken';
import {
  type PatientListProviderRecord,
  type PatientRoleRecord,
  type PatientRowRecord,
  teamName,
} from '../records/records';

interface Contact {
  label: string;
  role: PatientRoleRecord;
  recipient: EntityToken;
}

/** Whom to write to about a patient: the primary contact by name, and whoever covers that role. */
export function contactsOf(
  row: PatientRowRecord,
  providers: readonly PatientListProviderRecord[],
  userId: number | null,
): Contact[] {
  const role = row.roles.findLast(({ role_type }) => role_type === 'PRIMARY_CONTACT');
  if (!role) return [];
  const { assign_parent_entity_id: id, role_name, team_role_reltn_id } = role;
  const contact = (label: string, kind: string, id: number, display_name: string): Contact => ({
    label: `Message ${label}`,
    role,
    recipient: { parent_entity_name: kind, parent_entity_id: id, display_name },
  });
  const name = providers.findLast(({ person_id }) => person_id === id)?.full_name;
  return [
    ...(name && id !== userId ? [contact(name, 'PROVIDER', id, name)] : []),
    contact(
      'Primary Contact',
      'TEAM_ROLE',
      team_role_reltn_id,
      `${row.service} - ${teamName(row)} - ${role_name}`,
    ),
  ];
}

/** Begins a conversation about the patient. One that would reach nobody gives way to the contact's pager and telephone. */
export async function messageContact(
  app: DAXELMobile,
  row: PatientRowRecord,
  { role, recipient }: Contact,
): Promise<void> {
  const open = await findForWish({ parent: app }, () => findWay(app, row, role, recipient));
  open?.();
}

/** Answers what opens the way. Without one the user has been told that it can't be looked up. */
async function findWay(
  app: DAXELMobile,
  row: PatientRowRecord,
  role: PatientRoleRecord,
  recipient: EntityToken,
): Promise<(() => void) | undefined> {
  const { person_id, encntr_id, patient_name, mrn, gender, birth_date } = row;
  const asker = { parent: app, className: 'DMPatientListItem' };
  const user_id = role.assign_parent_entity_id;
  if (user_id > 0 && user_id !== app.userId && app.featureEnabled('MESSAGING')) {
    const holder = await tryAsk(asker, 'messageContact', '/user/prefs/get', { user_id });
    const patient = {
      parent_entity_name: 'ENCOUNTER',
      parent_entity_id: encntr_id,
      display_name: patient_name,
      mrn,
      gender,
      birth_dt_tm: birth_date,
    };
    if (isOn(holder?.mobile_messaging_enabled_ind))
      return () => openNewConversation(app, { regarding_list: [patient], participant_list: [recipient] });
  }
  const request = { person_id, encntr_id };
  const options = { action: 'reach the primary contact' };
  const reply = await tryAsk(asker, 'messageContact', '/team/coverage/get', request, options);
  if (!reply) return undefined;
  // A patient of a team and of a part of it has another contact at each. The whole team stands as its own part.
  const partOf = ({ team_id, sub_team_id }: Pick<PatientRowRecord, 'team_id' | 'sub_team_id'>) =>
    sub_team_id || team_id;
  const team = readCoverage(reply).teams.find(
    team => team.team_id === row.team_id && partOf(team) === partOf(row),
  );
  const holders =
    team?.roles.filter(it => it.role_id === role.role_id && it.assign_parent_entity_id > 0) ?? [];
  const covered = holders.find(it => it.assign_parent_entity_id === user_id) ?? holders[0];
  return () => openContact(app, row, patient_name, team, covered);
}
