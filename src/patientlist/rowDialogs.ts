import type { DAXELMobile } from '../app/DAXELMobile';
import type { AnyComponent } from '../framework';
import { identityOf, type PatientRowRecord, pageIdOf, teamOf } from '../records/records';
import { shortAge } from '../records/rowDisplay';
import { taskField } from '../records/tasks';
import { screenClass } from '../start';
import { pages } from '../ui';
import type { RowDialogData } from './PartDialog';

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
  open(app, new Dialog(app, dialogData(app, row)));
}

export function openAddTask(app: DAXELMobile, { person_id, encntr_id }: PatientRowRecord): void {
  const AddTask = screenClass('DMAddTask');
  open(app, new AddTask(app, { person_id, encntr_id }));
}

/** What tells patients from their namesakes, as in the row. */
export function detailsOf(row: PatientRowRecord): string {
  const place = row.disch_ind === 1 ? ['-', '-'] : [row.unit, row.room]; // another patient may have the bed by now
  return [row.gender.charAt(0), shortAge(row, new Date()), ...place].join(' ');
}

function dialogData(app: DAXELMobile, row: PatientRowRecord): RowDialogData {
  const team = teamOf(row, app.mediator.broadcast('GetTeamInfo') ?? []);
  return {
    ...identityOf(row),
    patient_name: row.patient_name,
    patient_details: detailsOf(row),
    page_id: pageIdOf(row),
    handoff_fields: taskField(row),
    is_member_team: team?.user_is_member === 1,
  };
}

function open(app: DAXELMobile, dialog: AnyComponent): void {
  const list = pages.active;
  app.openPage(dialog.render(), null, true);
  // Who has followed a notification comes back to the list by its tab, from where no way leads to the dialog.
  dialog.own(pages.onChange(page => page === list && app.closePage(dialog.jqDom)));
}
