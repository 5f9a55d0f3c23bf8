import type { DAXELMobile } from '../app/DAXELMobile';
import { standIn } from '../app/standIn';
import {
  identityOf,
  type PatientRowRecord,
  pageIdOf,
  type RowIdentity,
  type TeamInfoRecord,
  teamOf,
} from '../patients/records';
import { checkMembership, screenClass } from '../start';

/** What the handoff page is built with: one patient on one team, and those the user can move on to. */
export interface HandoffPageData extends RowIdentity {
  page_id: number;
  pt_list: PatientRowRecord[];
  team_info: TeamInfoRecord[];
}

/** The place of the handoff page. */
export const DMHandoffNew = standIn<HandoffPageData>(
  'Handoff',
  row =>
    `handoff-data?person_id=${row.person_id}&encntr_id=${row.encntr_id}&service_cd=${row.service_cd}` +
    `&team_id=${row.team_id}&sub_team_id=${row.sub_team_id}&page_id=${row.page_id}`,
);

/**
 * Opens a row's handoff page, unless its team keeps that to its members, or `isFree` finds a reason against it
 * and tells the user.
 */
export function openHandoff(app: DAXELMobile, row: PatientRowRecord, isFree = () => true): void {
  const teams = app.mediator.broadcast('GetTeamInfo') ?? [];
  if (!checkMembership(app, teamOf(row, teams)) || !isFree()) return;
  const Handoff = screenClass('DMHandoffNew');
  const handoff = new Handoff(app, {
    ...identityOf(row),
    page_id: pageIdOf(row),
    pt_list: app.mediator.broadcast('GetPatientList') ?? [],
    team_info: teams,
  });
  app.openPage(handoff.render(), null, true);
}
