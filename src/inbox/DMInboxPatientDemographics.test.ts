import { expect, test } from 'vitest';
import { DAXELMobile } from '../app/DAXELMobile';
import type { SiteConfig } from '../app/session/sessionResources';
import { patientOf } from '../inboxitems/items';
import { readItem } from '../messagecenter/records';
import { DMInboxPatientDemographics } from './DMInboxPatientDemographics';

const eva = {
  person_name: 'Van Dam, Eva',
  gender: 'Female',
  age: '45 Years',
  loc_room: '415-1',
  loc_nurse_unit: '4NE',
  encounter_id: 61,
  encntr_type: 'Inpatient',
  admit_dt_tm: '02/29/2024 08:30:00',
};

function lineOf(item: object, config: SiteConfig): string {
  const app = new DAXELMobile('http://localhost', '4.10.0', '', '');
  app.config = config;
  const line = new DMInboxPatientDemographics(app, 'results').write(patientOf(readItem(item)));
  return line.toFragment().textContent?.replace(/\s+/g, ' ').trim() ?? '';
}

test.each<[SiteConfig, string]>([
  [{}, 'Van Dam, Eva F 45Y 415-1 4NE'],
  [{ const_mobile_inbox_results_template_row_1: 'ROOM, unit' }, '415-1 4NE'],
  [{ const_mobile_inbox_results_template_row_1: 'Room , Patient Name' }, '415-1 Van Dam, Eva'],
  [{ const_mobile_inbox_results_template_row_1: ',' }, ''],
  [
    { const_mobile_inbox_default_template_row_2: 'Enc_Type,Admit,Disch,FIN' },
    'Van Dam, Eva F 45Y 415-1 4NE Inpatient AD: 02/29 FIN: 61',
  ],
  [
    { const_mobile_inbox_results_template_row_2: 'admit', const_date_format_us_ind: 0 },
    'Van Dam, Eva F 45Y 415-1 4NE AD: 29/02',
  ],
])('a site that sets %j reads "%s"', (config, text) => {
  expect(lineOf(eva, config)).toBe(text);
});

test.each([
  [{ age: '3 Months', person_name: 'BIRCHLEY' }, 'BIRCHLEY 3M'],
  [{ last_name: 'BIRCHLEY', first_name: 'TOMAS', person_name: 'Somebody, Else' }, 'BIRCHLEY, TOMAS'],
  [{ last_name: 'SUHARTO', first_name: '', person_name: 'SUHARTO' }, 'SUHARTO'],
  [{ last_name: 'ELLIS', first_name: '', person_name: 'ELLIS, ELLIS' }, 'ELLIS, ELLIS'],
  [{ admit_dt_tm: '2024-02-29' }, ''],
  [{ admit_dt_tm: '02/30/2024' }, ''],
  [{}, ''],
])('%j reads "%s"', (item, text) => {
  expect(lineOf(item, { const_mobile_inbox_default_template_row_2: 'admit, room' })).toBe(text);
});
