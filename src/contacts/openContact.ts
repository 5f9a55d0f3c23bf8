import type { DAXELMobile } from '../app/DAXELMobile';
import { isOn } from '../app/requests/reading';
import type { PatientKey } from '../app/session/sessionResources';
import { copyOf } from '../framework';
import { screenClass } from '../start';
import { markup } from '../ui';
import type { CoverageRole, CoverageTeam } from './coverage';

/** Shows how the provider behind a role of a patient's care team is reached, or that nobody holds the role. */
export function openContact(
  app: DAXELMobile,
  { person_id, encntr_id }: PatientKey,
  patient_name: string,
  team?: CoverageTeam,
  role?: CoverageRole,
): void {
  if (!team || !role || role.assign_parent_entity_id <= 0 || !role.assign_name) {
    app.showNotification(
      markup`<p><b><big>Failed to load the Contact-Provider.</big></b></p><p>No Provider Found.</p><p>If this error persists, please contact IT Services.</p>`,
      { type: 'error' },
    );
    return;
  }
  const [last_name = ''] = patient_name.split(','); // some hospitals write no blank after it
  const canPage = isOn(role.assign_text_paging_enabled) ? 'YES' : 'NO';
  const ContactProvider = screenClass('DMContactProvider');
  const dialog = new ContactProvider(app, {
    encounter: { person_id, encntr_id, full_name: patient_name, last_name },
    provider: {
      person_id: role.assign_parent_entity_id,
      full_name: role.assign_name,
      pager: role.assign_pager_number,
      carrier: role.assign_pager_carrier,
      pager_verified: canPage,
      paging_enabled: canPage,
      addl_contact_info: role.assign_additional_contact_info,
    },
    role: copyOf(role),
    team_id: team.sub_team_id,
  });
  void dialog.open();
}
