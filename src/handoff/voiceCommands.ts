import type { DAXELMobile } from '../app/DAXELMobile';
import { isRecord, numberOf, parseJson, textOf } from '../app/requests/reading';
import { screenClass } from '../start';
import { openHandoff } from './openHandoff';

/** Whom a command may name: the patients of the user's list, hidden ones too. */
export function spokenPatients(app: DAXELMobile): string {
  const rows = app.mediator.broadcast('GetPatientList') ?? [];
  const message = rows.map(({ person_id, encntr_id, patient_name }) => {
    const [last = '', first] = patient_name.split(',').map(part => part.trim().toLowerCase());
    return {
      user_id: app.userId,
      person_id,
      encntr_id,
      patient_name: first ?? '',
      patient_last_name: first === undefined ? '' : last,
    };
  });
  return JSON.stringify({ type: 'PTLIST', message });
}

/**
 * Does what the server has understood, or tells why it has not. No chart takes the place of another one to which the user
 * has turned since they spoke.
 */
export function _executeUserVoiceCommand(
  app: DAXELMobile,
  reply: string,
  isInChart: boolean,
  isWanted: () => boolean,
): void {
  const command = parseJson(reply);
  if (!isRecord(command)) {
    app.showNotification(reply, { type: 'error' });
    return;
  }
  const patient = { person_id: numberOf(command.personID), encntr_id: numberOf(command.encounterID) };
  try {
    if (command.command === 'ADD_TASK') addTask(app, patient, command, isInChart);
    if (command.command === 'OPEN_CHART') openChart(app, patient, isWanted);
  } catch (error) {
    reportError(error);
    app.showNotification(`Fail to retreive the command asked: ${error}`, { type: 'error' });
  }
}

interface SpokenPatient {
  /** 0: nobody was recognised. */
  person_id: number;
  encntr_id: number;
}

/** Without a patient the page asks for one. */
function addTask(
  app: DAXELMobile,
  { person_id, encntr_id }: SpokenPatient,
  command: Record<string, unknown>,
  reloadTasksHandoffPage: boolean,
): void {
  const AddTask = screenClass('DMAddTask');
  const task = {
    person_id: person_id || null,
    encntr_id: encntr_id || null,
    task_desc: textOf(command.taskText),
    task_due_date: textOf(command.taskDueDate),
    task_due_time: textOf(command.taskDueTime),
  };
  app.openPage(new AddTask(app, task, { reloadTasksHandoffPage }).render(), null, true);
}

function openChart(app: DAXELMobile, { person_id, encntr_id }: SpokenPatient, isWanted: () => boolean): void {
  if (!person_id || !encntr_id) {
    app.showNotification('Patient was not recognized. Sorry, can you please repeat that?', { type: 'error' });
    return;
  }
  const rows = app.mediator.broadcast('GetPatientList') ?? [];
  const row = rows.find(it => it.person_id === person_id && it.encntr_id === encntr_id);
  if (row && isWanted()) openHandoff(app, row);
}
