import dayjs from 'dayjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { unrecorded } from '../../demo/hospital/unrecorded';
import type { DAXELMobile } from '../app/DAXELMobile';
import { samplePlace } from '../testing/samplePlace';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import { DMHandoffAllergy } from './DMHandoffAllergy';
import { DMHandoffCeResult } from './DMHandoffCeResult';
import { DMHandoffFishboneComponent } from './DMHandoffFishboneComponent';
import { DMHandoffIntakeOutput } from './DMHandoffIntakeOutput';
import { DMHandoffOrders } from './DMHandoffOrders';
import { DMHandoffProcedureList } from './DMHandoffProcedureList';
import { DMHandoffTLD } from './DMHandoffTLD';

/** As it is read on screen, hidden parts left out. */
// biome-ignore lint/performance/useDomNodeTextContent: the text of the markup has no blanks between cells
const textOf = ({ jqDom }: { jqDom: HTMLElement }) => jqDom.innerText.replace(/\s+/g, ' ').trim();

/** The server answers with these, whatever is asked. */
function answer(app: DAXELMobile, reply: object): void {
  vi.spyOn(app, 'apiCall').mockImplementation((_async, _resource, _request, succeed) => {
    succeed?.(reply as never);
    return undefined;
  });
}

const nothing = [
  [DMHandoffCeResult, 'Title No results found.'],
  [DMHandoffFishboneComponent, /^Title Today: No results found No results found Yesterday: No results found/],
  [DMHandoffIntakeOutput, /Intake \(ml\) Output \(ml\) Net \(ml\) 0/],
  [DMHandoffAllergy, 'Title No Allergies found'],
  [DMHandoffOrders, 'Title No orders found'],
  [DMHandoffProcedureList, 'Title No active procedures found.'],
  [DMHandoffTLD, /No active lines found. Tubes No active tubes found. Drains No active drains found.$/],
] as const;

test('of a patient of whom nothing is recorded that is said; an answer without its list says nothing', async () => {
  const { app, hospital } = await signedInApp();
  const place = () => ({ ...samplePlace('Title'), person_id: unrecorded });
  for (const [Display, text] of nothing) expect(textOf(await show(new Display(app, place())))).toMatch(text);

  const body = { status: 'OK', data: { k7r_data_out: {} } };
  const lists = ['clinical_event', 'intake_output', 'allergy_list', 'orders', 'procedures'] as const;
  for (const list of lists) await hospital.fail(`/pt_data/${list}/get`, { status: 200, body });
  await hospital.fail('/pt_data/tubes_lines_drains/get', { refused: 'DOWN' });
  for (const [Display] of nothing) {
    const display = await show(new Display(app, place()));
    expect(textOf(display)).toBe('Title Unable to load some patient data.');
    expect(display.data.api_error).toBe(true);
  }
});

test('the results that a site has chosen are asked for, those of the diagrams from midnight to midnight', async () => {
  const { app, hospital } = await signedInApp();
  const options = { eventSet: 'LABS', dateStart: '02-Aug-2018 00:00:00', encntrSpecific: 'YES' };
  await show(new DMHandoffCeResult(app, samplePlace('Labs', {}, options)));
  vi.setSystemTime(new Date(2018, 7, 3, 14));
  await show(new DMHandoffFishboneComponent(app, samplePlace('Labs')));
  vi.useRealTimers();
  expect(await hospital.received('/pt_data/clinical_event/get')).toMatchObject([
    { event_set_list: 'LABS', date_start: '02-AUG-2018 00:00:00', encntr_only: 1, look_back: 24 },
    {
      special_flowsheet: 'CBCCHEM7',
      date_start: '02-AUG-2018 00:00:00',
      date_end: '03-AUG-2018 23:59:59',
      encntr_only: 0,
      look_back: 48,
    },
  ]);
});

test.each([
  [{}, { cross_encntr: 'NO', sort_order: 'CATEGORY', catalog: '', inactive_ind: 0 }],
  [
    { displayactive: 'BOTH', displayInactiveHours: 48 },
    { inactive_ind: 2, inactive_hours: 48 },
  ],
  [
    { displayActive: 'INACTIVE', displayInactiveHours: -1 },
    { inactive_ind: 1, inactive_hours: -1 },
  ],
  [{ displayActive: 'both', displayInactiveHours: -2 }, { inactive_ind: 0 }],
])('orders are asked for by the options %o', async (options, expected) => {
  const { app, hospital } = await signedInApp();
  await show(new DMHandoffOrders(app, samplePlace('Orders', options)));
  const [request] = await hospital.received('/pt_data/orders/get');
  expect(request).toMatchObject(expected);
  expect(request && 'inactive_hours' in request).toBe('inactive_hours' in expected);
});

test('severe allergies come first, and those no longer active not at all', async () => {
  const { app } = await signedInApp();
  const line = async (...list: [allergen: string, severity?: string, active_ind?: unknown][]) => {
    answer(app, {
      list: list.map(([allergen, severity, active_ind = 1]) => ({ allergen, severity, active_ind })),
    });
    return textOf(await show(new DMHandoffAllergy(app, samplePlace('Title'))));
  };
  expect(await line(['C'], ['<A>', 'SEVERE'], ['D', 'Severe', 0], ['B', 'severe  '])).toBe('Title <A>, B, C');
  expect(await line(['C', 'Mild'])).toBe('Title C');
  expect(await line(['', 'Severe'])).toBe('Title Unnamed allergy'); // it is not "none"
  expect(await line(['Latex', 'Severe', true], ['D', 'Severe', false])).toBe('Title Latex');
});

test.each([{}, { showValueWrap: 1 }, { displayTemplate: 'DOCUMENTLIST' }])(
  'a long word stays on the phone, whatever its normalcy: %o',
  async options => {
    const { app } = await signedInApp();
    const result_val = 'Staphylococcus-aureus-methicillin-resistant-many-colonies-seen-in-the-smear';
    const flags = [{ critical_ind: 1 }, { normalcy_ind: 1 }, { normalcy_ind: 0 }];
    answer(app, { events: flags.map(flag => ({ results: [{ result_val, ...flag }] })) });
    const { jqDom } = await show(new DMHandoffCeResult(app, samplePlace('Title', {}, options)));
    const ends = [...jqDom.querySelectorAll('tbody *')].map(cell => cell.getBoundingClientRect().right);
    expect(ends.length).toBeGreaterThan(9);
    expect(Math.max(...ends)).toBeLessThanOrEqual(jqDom.getBoundingClientRect().right);
  },
);

test.each([
  ['100%', 334],
  ['100%', 280],
  ['130%', 334],
  ['200%', 334],
])(
  'with text of %s in a room of %i pixels every number stands whole, in one line',
  async (fontSize, width) => {
    const { app } = await signedInApp();
    document.documentElement.style.fontSize = fontSize;
    onTestFinished(() => document.documentElement.removeAttribute('style'));
    const values = ['125,000', '98765.4', '1,250,000', '25 000', '>1250.55'];
    const event_end_date = '01/02/2027 05:40:00';
    const events = values.flatMap(result_val =>
      [0, 1].map(normalcy_ind => ({
        results: [{ result_val, normalcy_ind, event_end_date }, { result_val: '37.2' }],
      })),
    );
    answer(app, { events });
    const { jqDom } = await show(new DMHandoffCeResult(app, samplePlace('Title')));
    jqDom.style.width = `${width}px`;
    const figures = [...jqDom.querySelectorAll<HTMLElement>('tbody td .k7r-dm-result-text')];
    expect(figures.length).toBeGreaterThan(2 * values.length);
    const line = figures.find(({ textContent }) => textContent === '37.2')?.offsetHeight;
    for (const date of jqDom.querySelectorAll<HTMLElement>('tbody .k7r-dm-result-date'))
      expect(date.offsetHeight, date.textContent).toBeLessThan(2.5 * (line ?? 0));
    for (const figure of figures) {
      const { right } = figure.getBoundingClientRect();
      const next = figure.closest('td')?.nextElementSibling?.getBoundingClientRect();
      const isBeside = next && next.top < figure.getBoundingClientRect().bottom && next.width > 0;
      const room = isBeside ? next.left : jqDom.getBoundingClientRect().right;
      const isWhole =
        right <= room && figure.scrollWidth <= figure.clientWidth && figure.offsetHeight < 1.5 * (line ?? 0);
      expect(isWhole, figure.textContent).toBe(true);
    }
  },
);

test.each([
  ['5.2', '10*3/uL'],
  ['2.9', 'mmol/L'],
])('the units of %s %s stand whole, and apart from it', async (result_val, result_units_display) => {
  const { app } = await signedInApp();
  answer(app, { events: [{ results: [{ result_val, result_units_display, normalcy_ind: 1 }] }] });
  const { jqDom } = await show(new DMHandoffCeResult(app, samplePlace('Title', {}, { showResultUnits: 1 })));
  const units = jqDom.querySelector('td small');
  const [value, { left, bottom, height }] = [
    units?.previousElementSibling?.getBoundingClientRect() ?? new DOMRect(),
    units?.getBoundingClientRect() ?? new DOMRect(),
  ];
  expect(height).toBeLessThan(value.height);
  expect(left > value.right + 2 || bottom > value.bottom + 9).toBe(true);
});

test('a name is not cut for the sake of its units, and these stay on the phone', async () => {
  const { app } = await signedInApp();
  const result_units_display = 'mL/min/1.73 m2, as estimated without regard to ancestry';
  const result = { result_val: '38', result_units_display };
  answer(app, { events: [{ label: 'Glomerular Filtration Rate, est.', results: [result] }] });
  const { field, jqDom } = await show(new DMHandoffCeResult(app, samplePlace('Labs')));
  for (const { scrollWidth, clientWidth } of [field('.k7r-dm-result-event'), jqDom])
    expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
});

test.each([600, 680])('in a room of %i pixels a long name shows its end', async width => {
  const { app } = await signedInApp();
  answer(app, { events: [{ label: 'Hepatitis B Surface Antigen', results: [{ result_val: 'Negative' }] }] });
  const { field, jqDom } = await show(new DMHandoffCeResult(app, samplePlace('Results')));
  Object.assign(jqDom.style, { boxSizing: 'content-box', width: `${width}px` });
  const name = field('.k7r-dm-result-event');
  expect(name.scrollWidth).toBeLessThanOrEqual(name.clientWidth);
});

test('a critical result without a value keeps its sign', async () => {
  const { app } = await signedInApp();
  answer(app, { events: [{ label: 'Lactate', results: [{ critical_ind: 1 }] }] });
  const { jqDom } = await show(new DMHandoffCeResult(app, samplePlace('Title')));
  expect(jqDom.querySelector('td [aria-label="critical"]')).not.toBeNull();
});

test('a surgery has a row whatever is known of it', async () => {
  const { app } = await signedInApp();
  app.config.const_date_format_us_ind = 0;
  const procedures = [{ procedure_name: 'Bypass', surgeon: '' }, { procedure_name: 'Second' }];
  answer(app, {
    list: [
      { procedures, surgery_date: '03/15/2024 08:30:00', post_op_days: 0 },
      { procedures: [], surgery_date: '2024-03-15T08:30:00', post_op_days: -999 },
      { post_op_days: null },
    ],
  });
  expect(textOf(await show(new DMHandoffProcedureList(app, samplePlace('Title'))))).toBe(
    'Title Procedure Date Bypass Surgeon: Unknown Surgeon 15/03/2024 POD: 0 ' +
      'Unknown procedure Surgeon: Unknown Surgeon 15/03/2024 POD: ' +
      'Unknown procedure Surgeon: Unknown Surgeon Date Unknown POD:',
  );
});

test('lines, tubes and drains stand in the order of their insertion, with the volumes of three shifts', async () => {
  const { app } = await signedInApp();
  app.config.const_date_format_us_ind = 0;
  const shift = (intake: number, output: number) => ({ intake, output });
  answer(app, {
    list: [
      {
        type: 1,
        description: '04/01/24 Late',
        created_dt_tm: '04/01/2024 08:00',
        shift_io: [shift(0, 40), shift(-5, 10)],
      },
      {
        type: 1,
        description: '03/15/2024 Early',
        created_dt_tm: '03/15/2024 08:00',
        shift_io: [shift(100, 0), shift(50, 30), shift(0, 20), shift(500, 500)],
      },
      { type: 2, created_dt_tm: '03/15/2024 08:00' },
    ],
  });
  expect(textOf(await show(new DMHandoffTLD(app, samplePlace('Title'))))).toBe(
    'Title Lines No description Inserted: 15/03/2024 08:00 24hr I/O: ' +
      'Tubes 15/03/2024 Early Inserted: 15/03/2024 08:00 24hr I/O: 150 / (50) ' +
      '01/04/24 Late Inserted: 01/04/2024 08:00 24hr I/O: (50) Drains No active drains found.',
  );
});

test('a fluid balance whose layout is broken has failed to load; one without a layout keeps the usual settings', async () => {
  const { app } = await signedInApp();
  const options = { urine_cat: 'Urine', disp_rate: 1, weight: 50 };
  const grid = (user_config_json: string) => {
    const cat = [{ type: 'Output', category: 'Urine' }];
    answer(app, { options: { ...options, user_config_json }, data: [], cat });
    return new DMHandoffIntakeOutput(app, samplePlace('Fluids', {}, { iHoursBack: 0, bShowDay: 0 }));
  };
  expect(textOf(await show(grid('')))).not.toContain('Urine Rate');
  const withRate = await show(grid('{"iShiftHours":0}'));
  expect(textOf(withRate)).toContain('Urine Rate (ml/kg/h) 0');
  expect(withRate.jqDom.querySelectorAll('thead th').length).toBeLessThanOrEqual(3);
  const broken = grid('{"iShiftHours"');
  await expect.poll(() => broken.data.api_error).toBe(true);
});

test.each([
  ['150%', 390],
  ['200%', 390],
  ['200%', 320],
])(
  'with text of %s at a width of %i a fluid balance comes to rest where values are seen, and all have their turn',
  async (fontSize, width) => {
    const { app } = await signedInApp();
    await page.viewport(width, 844);
    onTestFinished(() => page.viewport(390, 844));
    document.documentElement.style.fontSize = fontSize;
    onTestFinished(() => document.documentElement.removeAttribute('style'));
    const { jqDom, field } = await show(new DMHandoffIntakeOutput(app, samplePlace('Fluids')));
    const grid = field('.k7r-dm-fluids-grid');
    const unseen = new Set(jqDom.querySelectorAll<HTMLElement>('tbody tr:first-child td'));
    const text = document.createRange();
    for (let offset = 0; offset < grid.scrollWidth; offset += 20) {
      grid.scrollLeft = offset;
      for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame);
      const whole = [...jqDom.querySelectorAll<HTMLElement>('tbody tr:first-child td')].filter(cell => {
        text.selectNodeContents(cell);
        const { left, right } = text.getBoundingClientRect();
        const start = field('tbody th').getBoundingClientRect().right;
        return cell.style.opacity !== '0' && left > start && right < grid.getBoundingClientRect().right + 2;
      });
      expect(whole.length, `moved by ${offset} pixels`).toBeGreaterThan(0);
      for (const cell of whole) unseen.delete(cell);
    }
    expect(unseen.size).toBe(0);
  },
);

test('with very large text a small phone shows the laboratory values with all their digits', async () => {
  const { app } = await signedInApp();
  document.documentElement.style.fontSize = '200%';
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  const { jqDom } = await show(new DMHandoffFishboneComponent(app, samplePlace('Labs')));
  jqDom.style.width = '290px';
  const ends = [...jqDom.querySelectorAll('li > :last-child')].map(
    value => value.getBoundingClientRect().right,
  );
  expect(ends.length).toBeGreaterThan(9);
  expect(Math.max(...ends)).toBeLessThanOrEqual(jqDom.getBoundingClientRect().right);
});

test('with large text a laboratory value of many digits lies over no other one', async () => {
  const { app } = await signedInApp();
  document.documentElement.style.fontSize = '130%';
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  const event_end_date = dayjs().format('MM/DD/YYYY HH:mm:ss');
  const critical = (result_val: string) => ({ results: [{ result_val, event_end_date, critical_ind: 1 }] });
  const glucose = { class: 'CHEM7', event: 'CHEM_GLUCOSELEVEL', ...critical('1250') };
  const magnesium = { class: 'CHEM10', event: 'CHEM_MG', ...critical('1.25') };
  answer(app, { events: [glucose, magnesium] });
  const { jqDom } = await show(
    new DMHandoffFishboneComponent(app, samplePlace('', {}, { show_chem10: true })),
  );
  jqDom.style.width = '406px';
  const [first, second] = [...jqDom.querySelectorAll('li > :last-child')].map(it =>
    it.getBoundingClientRect(),
  );
  if (!first || !second) throw new Error('A value is missing');
  expect(first.right <= second.left || first.bottom <= second.top).toBe(true);
});

test('at midnight the values of today become those of yesterday', async () => {
  const { app, hospital } = await signedInApp();
  const sodium = { class: 'CHEM7', event: 'CHEM_NA' };
  const results = [{ result_val: '140', event_end_date: '03/05/2024 20:00:00' }];
  const body = { status: 'OK', data: { k7r_data_out: { events: [{ ...sodium, results }] } } };
  await hospital.fail('/pt_data/clinical_event/get', { status: 200, body });
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 23, 59), toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const labs = await show(new DMHandoffFishboneComponent(app, samplePlace('Labs')));
  expect(textOf(labs)).toMatch(/Today:.*140.*Yesterday:/);
  vi.advanceTimersByTime(60_000);
  await labs.whenReady();
  expect(textOf(labs)).toMatch(/Yesterday:.*140/);
});
