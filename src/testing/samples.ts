import { type PatientRowRecord, readPatients, readTasks, type TaskRecord } from '../records/records';

type Sample = Partial<Omit<PatientRowRecord, 'handoff_fields'>> & { tasks?: Partial<TaskRecord>[] };

/** A patient for tests: what matters to a case, and empty members for the rest. */
export function samplePatient({ tasks = [], ...members }: Sample = {}): PatientRowRecord {
  const field = {
    col_type: 'TASKLIST',
    element_type_id: 313,
    storage_level: 'TEAM',
    data_patient_id: 9,
    tasks,
  };
  const row = { person_id: 1, encntr_id: 11, service_cd: 21, team_id: 31, sub_team_id: 41, ...members };
  const [patient] = readPatients({ patients: [{ ...row, handoff_fields: [field] }] });
  if (!patient) throw new Error('No patient was read');
  return { ...patient, selected: members.selected, filtered: members.filtered };
}

export function sampleTasks(...tasks: Partial<TaskRecord>[]): TaskRecord[] {
  return readTasks({ tasks });
}
