import { expect, test } from 'vitest';
import { samplePatient } from '../testing/samples';
import { pageIdOf, readPatients, rowKey, teamLabels } from './records';

test('a malformed row costs neither the list nor its neighbours', () => {
  const reply = {
    patients: [
      { person_id: 1, encntr_id: 11, patient_name: 'BIRCH, ADA', team_id: 31, sub_team_id: '' },
      { person_id: '2', disch_plan: null, roles: 'none', handoff_fields: [null, { tasks: {} }], team_id: '' },
      null,
      'broken',
      {
        person_id: 3,
        handoff_fields: [{ tasks: [{ task_id: 7, descr: 'Call' }, undefined] }],
        acuity_ind: 3,
      },
    ],
  };
  const [first, second, third, ...rest] = readPatients(reply);
  expect(rest).toEqual([]);
  expect(first).toMatchObject({
    patient_name: 'BIRCH, ADA',
    team_id: 31,
    sub_team_id: '',
    acuity_ind: undefined,
    disch_plan: { disch_date_date: '', my_status_ind: 0 },
    handoff_fields: [],
    roles: [],
  });
  expect(second).toMatchObject({ person_id: 2, team_id: '', roles: [], handoff_fields: [{ tasks: [] }] });
  expect(third).toMatchObject({
    acuity_ind: 3,
    handoff_fields: [{ tasks: [{ task_id: 7, descr: 'Call' }] }],
  });
});

const unfilled = { person_id: 0, patient_name: '', roles: [] };

test.each([undefined, null, {}, { patients: 'none' }, { patients: [unfilled] }, []])(
  'the reply %j holds no patients',
  reply => {
    expect(readPatients(reply)).toEqual([]);
  },
);

test('acuity that comes as a text counts, and a reason for admission reads as it was written', () => {
  const [row] = readPatients({ patients: [{ acuity_ind: '3', one_liner: 'Crohn&#39;s disease' }] });
  expect(row).toMatchObject({ acuity_ind: 3, one_liner: "Crohn's disease" });
});

test('a patient who is listed twice is told apart by team, or by service where the teams have one name', () => {
  const rows = [
    samplePatient({ person_id: 1, team: 'Blue' }),
    samplePatient({ person_id: 2, team: 'Blue' }),
    samplePatient({ person_id: 2, team_id: 32, team: 'Gold' }),
    samplePatient({ person_id: 3, team: 'Blue', service: 'Medicine' }),
    samplePatient({ person_id: 3, team_id: 33, team: 'Blue', service: 'Surgery', service_cd: 22 }),
  ];
  expect(rows.map(teamLabels(rows))).toEqual(['', 'Blue', 'Gold', 'Medicine - Blue', 'Surgery - Blue']);
});

test('two teams of one patient are two rows', () => {
  const row = { person_id: 1, encntr_id: 11, service_cd: 21, team_id: 31, sub_team_id: 41 };
  expect(rowKey(row)).not.toBe(rowKey({ ...row, team_id: 32 }));
  expect(rowKey({ ...row, team_id: 3, sub_team_id: 14 })).not.toBe(
    rowKey({ ...row, team_id: 31, sub_team_id: 4 }),
  );
});

test.each([
  [{ page_id: 5, mobile_page_id: 12 }, 12],
  [{ page_id: 5, mobile_page_id: 0 }, 5],
  [{ page_id: 5 }, 5],
])('the layout of %j is %i', (row, pageId) => {
  expect(pageIdOf(row)).toBe(pageId);
});
