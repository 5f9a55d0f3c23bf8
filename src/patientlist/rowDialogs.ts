import type { DAXELMobile } from '../app/DAXELMobile';
import { standIn } from '../app/standIn';
import {
  type HandoffFieldRecord,
  identityOf,
  type PatientRowRecord,
  pageIdOf,
  type RowIdentity,
  teamOf,
} from '../patients/records';
import { taskField } from '../patients/tasks';
import { screenClass } from '../start';

/** What the dialogs for one part of a patient's handoff are built with. */
export interface RowDialogData extends RowIdentity {
  page_id: number;
  /** The row's task list element. */
  handoff_fields: HandoffFieldRecord | undefined;
  is_member_team: boolean;
}

export interface DischargePlanDialogData extends RowIdentity {
  page_id: number;
  element_type_id: number | undefined;
}

// The places of the dialogs.
export const DMPatientListAcuityDialog = standIn<RowDialogData>('Set Acuity');
export const DMPatientListTaskListDialog = standIn<RowDialogData>('Task List');
export const DMPatientListDischargePlanDialog = standIn<DischargePlanDialogData>('Discharge Plan');

export function openTaskList(app: DAXELMobile, row: PatientRowRecord): void {
  const Dialog = screenClass('DMPatientListTaskListDialog');
  open(app, new Dialog(app, dialogData(app, row)));
}

export function openAcuity(app: DAXELMobile, row: PatientRowRecord): void {
  const Dialog = screenClass('DMPatientListAcuityDialog');
  open(app, new Dialog(app, dialogData(app, row)));
}

export function openDischargePlan(app: DAXELMobile, row: PatientRowRecord): void {
  const Dialog = screenClass('DMPatientListDischargePlanDialog');
  const data = {
    ...identityOf(row),
    team_id: row.team_id || 0,
    sub_team_id: row.sub_team_id || 0,
    page_id: pageIdOf(row),
    element_type_id: app.config.const_disch_plan_element_type_id,
  };
  open(app, new Dialog(app, data));
}

export function openAddTask(app: DAXELMobile, { person_id, encntr_id }: PatientRowRecord): void {
  const AddTask = screenClass('DMAddTask');
  open(app, new AddTask(app, { person_id, encntr_id }));
}

function dialogData(app: DAXELMobile, row: PatientRowRecord): RowDialogData {
  const team = teamOf(row, app.mediator.broadcast('GetTeamInfo') ?? []);
  return {
    ...identityOf(row),
    page_id: pageIdOf(row),
    handoff_fields: taskField(row),
    is_member_team: team?.user_is_member === 1,
  };
}

function open(app: DAXELMobile, dialog: { render(): HTMLElement }): void {
  app.openPage(dialog.render(), null, true);
}
