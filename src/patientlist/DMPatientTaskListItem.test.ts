import { expect, test } from 'vitest';
import '../screens';
import { samplePatient } from '../testing/samples';
import { DMPatientTaskListItem } from './DMPatientTaskListItem';
import { taskEntries } from './taskEntries';

test.each([
  [0, 'unset'],
  [1, 'night'],
  [2, 'day'],
])('the icon of a task for time %i has the class by which others know it', (day_night_ind, kind) => {
  const patient = samplePatient({ tasks: [{ task_id: 1, descr: 'Walk', day_night_ind }] });
  const [entry] = taskEntries([patient], new Date());
  if (!entry) throw new Error('No task');
  const icon = new DMPatientTaskListItem(entry, false, '').element.querySelector(
    '.k7r-dm-patient-task-list-day-night-icon',
  );
  expect(icon?.className).toContain(`k7r-dm-tasklist-col-day-night-button-icon-${kind}`);
});
