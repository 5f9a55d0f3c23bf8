import type { DAXELMobile } from '../app/DAXELMobile';
import { identityOf, type PatientRowRecord, pageIdOf, teamOf } from '../records/records';
import { checkMembership, screenClass } from '../start';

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
