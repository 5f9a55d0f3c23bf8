import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { isUnset } from '../app/requests/reading';
import { store } from '../app/requests/store';
import type { AddPatientRequest } from '../patients/resources';
import { closeToast, markup, pages } from '../ui';
import type { TeamChoice } from './DMSelectTeamDropdown';

interface NewTeamPatient {
  person_id: number;
  encntr_id: number;
  patient_name: string;
}

interface Telling {
  patient_name: string;
  choice: TeamChoice;
  /** "Failed to …" */
  action: string;
  /** What the hospital has said. */
  reason?: string;
  /** The user works elsewhere by now, and takes the patient for added. */
  isLeft: boolean;
}

interface AddContext {
  /** The class, for the report of a failure. */
  component: string;
  /** "Failed to …" */
  action: string;
}

/**
 * Puts a patient on a team's list. Answers whether the hospital has done it; if not, the user has read so, with the
 * patient's name, wherever they are by then.
 */
export async function addToTeam(
  app: DAXELMobile,
  { person_id, encntr_id, patient_name }: NewTeamPatient,
  choice: TeamChoice,
  roles: { isPrimary: boolean; isConsult: boolean },
  { component, action }: AddContext,
): Promise<boolean> {
  const patient_list = [{ person_id, encntr_id }];
  const team = { team_id: choice.selected_team_id ?? 0, sub_team_id: choice.selected_sub_team_id ?? 0 };
  const request: AddPatientRequest = {
    patient_list,
    providers: [],
    status_cd: 0,
    service_cd: choice.selected_service_cd ?? 0,
    ...team,
    consult_ind: roles.isConsult ? 1 : 0,
    primary_team_ind: roles.isPrimary ? 1 : 0,
  };
  closeToast(); // it may speak of an earlier try
  const page = pages.active;
  const asker = { parent: app, className: component };
  const { isDone, items } = await store(asker, '_addPatient', '/add_pt/add', request, {
    items: [
      {
        id: [encntr_id, team.team_id, team.sub_team_id, roles.isPrimary, roles.isConsult].join(),
        name: patient_name,
        encntr_id,
      },
    ],
    needsStatus: true,
    look: async sought => {
      const reply = await ask(app, '/pt_list/pt/check_exists', { patient_list, ...team });
      const [entry] = reply.patient_list;
      if (!entry) throw new Error('The answer lacks the patient.');
      return isOnTeam(entry) ? sought : [];
    },
  });
  if (isDone) app.mediator.broadcast('PatientAdded');
  else {
    // A hospital that refuses says why.
    const reason = items.find(({ outcome }) => outcome === 'refused')?.words;
    tellNotAdded(app, { patient_name, choice, action, reason, isLeft: page !== pages.active });
  }
  return isDone;
}

/** Of an answer about one patient. Its 0 may come as a text: as "on the team" nobody could add the patient. */
export function isOnTeam({ is_on_team }: { is_on_team: number }): boolean {
  return isUnset(is_on_team) || Number(is_on_team) !== 0; // "YES" is no 0
}

export function tellNotAdded(
  app: DAXELMobile,
  { patient_name, choice, action, reason, isLeft }: Telling,
): void {
  app.showNotification(
    markup`<p><b><big>Failed to ${action}.</big></b></p>
      <p>${patient_name} may not be on ${choice.selected_service_name} - ${choice.selected_team_name}.</p>
      <p>${reason || 'Please verify your internet connection is active and try again.'}</p>
      ${app.supportLines}`,
    { type: 'error', timeout: 8000, untilRead: isLeft },
  );
}
