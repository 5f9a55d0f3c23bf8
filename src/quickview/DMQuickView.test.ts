import { expect, onTestFinished, test, vi } from 'vitest';
import { DaxelMobileUtilities } from '../app/DaxelMobileUtilities';
import { part } from '../app/pages/part';
import { contentOf } from '../app/text/foreignPage';
import type { ComponentDefinition } from '../chart/resources';
import { watch } from '../framework';
import { samplePlace } from '../testing/samplePlace';
import { show } from '../testing/showComponent';
import { signedInApp } from '../testing/signedInApp';
import { DMFishboneQV } from './DMFishboneQV';
import { DMQuickView } from './DMQuickView';
import { reportFolder } from './reportFile';
import { reportValues } from './reportTemplate';
import type { QuickViewReply } from './resources';
import { element, fluid } from './sampleElements';
import { destinationOf } from './sectionLinks';

const entry = (header_title: string, element_label = '', element_options = ''): ComponentDefinition => ({
  ...samplePlace(header_title).comp_def,
  daxel_options: element_label ? { element_type: 'HEADER', element_label, element_options } : {},
});

const layout = [
  entry('Quick View'),
  entry('LAB', 'Laboratory', 'meaning=RESULTS'),
  entry('Glucose'),
  entry('ORD', 'Lab Orders'),
];

interface Site {
  html?: string | ((signal?: AbortSignal | null) => Promise<Response>);
  css?: string;
  reply?: QuickViewReply;
  isDayFirst?: boolean;
}

/** A quick view whose site has these files, and whose patient has this data. */
async function open({ html = '', css = '', reply = { element: [] }, isDayFirst }: Site) {
  const { app } = await signedInApp();
  app.config.const_quick_view_url = 'https://site.example/';
  if (isDayFirst) app.config.const_date_format_us_ind = 0;
  app.defaultTimeout = 200;
  vi.spyOn(app, 'apiCall').mockImplementation((_async, _resource, _request, succeed) => {
    setTimeout(() => succeed?.(reply as never)); // the files may be quicker
    return undefined;
  });
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async (address, options) => {
    if (String(address).endsWith('.css')) return new Response(css);
    return typeof html === 'string' ? new Response(html) : html(options?.signal);
  });
  onTestFinished(() => fetched.mockRestore());
  const files = { html_file: 'qv.html', css_file: 'qv.css' };
  const place = { ...samplePlace('Quick View', {}, files), page_layout: { compdef: layout } as never };
  const quickView = await show(new DMQuickView(app, place));
  const report = () => contentOf(quickView.jqDom.querySelector('foreign-page'))?.querySelector('body');
  return Object.assign(quickView, {
    // biome-ignore lint/performance/useDomNodeTextContent: there would be no blanks between lines
    text: () => (report() ?? quickView.jqDom).innerText.replace(/\s+/g, ' ').trim(),
    field: (selector: string) => part(report() ?? quickView.jqDom, selector, HTMLElement),
  });
}

const now = new Date();
const today = `${String(now.getMonth() + 1).padStart(2, '0')}/${String(now.getDate()).padStart(2, '0')}/${now.getFullYear()} 00:00:00`;
const k = element('CHEM_K', [[today, '4.2']]);

test("on a new day yesterday's values no longer stand for today's", async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const view = await open({
    html: '<div field="fishbone_chem7"></div>',
    reply: { element: [element('CHEM_K', [[today, '4.2']])] },
  });
  expect(view.text()).toContain('4.2');
  vi.setSystemTime(new Date().setHours(24));
  vi.advanceTimersByTime(60_000);
  await view.whenReady();
  expect(view.text()).not.toContain('4.2');
});

test('a report keeps its markup, and loses what could run', async () => {
  const view = await open({
    html: `<!-- two
      lines --><style>.a { letter-spacing: 7px } <!-- p { display: none } --></style><style media="print">p { display: none }</style><script>window.ran = 1</script>
      <p id="labs" class="a" style="color: rgb(1, 2, 3)" onclick="window.ran = 1">{{summary}} {{{summary}}}{{{plan}}}</p>
      <img src="x" onerror="window.ran = 1" alt="">
      <div field="CHEM_K" <!-- potassium --> before="<i onclick='window.ran = 1'>K: </i>" after=" {{unit}}"></div>
      <div field="Note"></div><div field="meds_prn" class="a">{{#prn_list}}<b>{{med}}</b>{{/prn_list}}</div>
      <div field="constructor"></div>`,
    css: '<!-- .a { word-spacing: 5px } body { line-height: 99px } -->',
    reply: {
      element: [k, element('Note', [[today, '<LLOQ <b>K <low</b><script>window.ran = 1</script>']])],
      others: [
        { name: 'summary', value: '<b>Post</b> op <low' },
        { name: 'plan', value: '<style>#labs { opacity: 0 }</style>' },
        { name: 'unit', value: 'mmol/L' },
        { name: 'prn', item: [{ med: 'Aspirin' }] },
        { name: '__proto__', value: 'x' },
      ],
    },
  });
  expect(view.text()).toBe('<b>Post</b> op <low Post op <low K: 4.2 mmol/L <LLOQ K <low Aspirin');
  const { letterSpacing, wordSpacing, color, opacity } = getComputedStyle(view.field('#labs'));
  expect([letterSpacing, wordSpacing, color, opacity]).toEqual(['7px', '5px', 'rgb(1, 2, 3)', '1']);
  expect(getComputedStyle(document.body).lineHeight).not.toBe('99px');
  expect(view.field('meds').className).toBe('a');
  expect(view.field('#labs').parentElement?.outerHTML).not.toMatch(/onclick|onerror|<script/);
  expect(Reflect.get(window, 'ran')).toBeUndefined();
});

test('what a value marks can be read, also what was written in black for white paper', async () => {
  const plain = 'rgb(9, 9, 9)';
  const black = 'rgb(0, 0, 0)';
  const yellow = 'rgb(255, 255, 0)';
  const none = 'rgba(0, 0, 0, 0)';
  const cases = [
    ['style="color: black; background: yellow; position: fixed"', black, yellow],
    ['style="color: black; text-decoration-line: line-through"', plain, none],
    ['style="color: navy; background: transparent"', plain, none],
    ['style="color: red"', 'rgb(255, 0, 0)', none],
    ['style="color: blue"', 'rgb(102, 102, 255)', none],
    ['style="color: #c00000"', 'rgb(217, 102, 102)', none],
    ['style="color: windowtext; background: yellow"', black, yellow],
    ['style="background: navy"', 'rgb(255, 255, 255)', 'rgb(0, 0, 128)'],
    ['color="000000"', plain, none],
  ];
  const value = cases.map(([look]) => `<font ${look}>MRSA</font>`).join('');
  const html = `<section style="color: ${plain}">{{{alert}}}<div field="alert"></div></section>`;
  const view = await open({ html, reply: { element: [element('alert', [[today, value]])] } });
  const shown = [...view.field('section').querySelectorAll('font')].map(it => getComputedStyle(it));
  const colours = cases.map(([, ...some]) => some);
  expect(shown.map(it => [it.color, it.backgroundColor])).toEqual([...colours, ...colours]);
  expect(shown[0]?.position).toBe('static');
  expect(shown[1]?.textDecorationLine).toBe('line-through');
});

test('a report is there also when it names a list without a section', async () => {
  const reply = { others: [{ name: 'prn', item: [{ med: 'Aspirin' }] }] };
  const view = await open({ html: '<!-- {{prn_list}} --> {{#prn_list}}{{med}}{{.}}{{/prn_list}}', reply });
  expect(view.text()).toBe('Aspirin');
});

test("what a row lacks is not taken from the patient's other values", async () => {
  const item = [{ drain: 'Chest tube', output: '25 ml' }, { drain: 'Wound' }];
  const reply = {
    others: [
      { name: 'output', value: '1200 ml' },
      { name: 'drains', item },
    ],
  };
  const view = await open({ html: '{{#drains_list}}{{drain}}: {{output}}. {{/drains_list}}', reply });
  expect(view.text()).toBe('Chest tube: 25 ml. Wound: .');
});

test.each(['150%', '200%'])('with text of %s no digit of a volume is beyond the edge', async fontSize => {
  document.documentElement.style.fontSize = fontSize;
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  const html = '<div field="io" display_template="INLINE_SIMPLE_TODAY_YESTERDAY" abbr_name="false"></div>';
  const io = [fluid('Output::Urine::Urinary Catheter', [1250, 1250, 1250, 1250], new Date().toISOString())];
  const view = await open({ html, reply: { element: [{ ...element('io', []), io }] } });
  view.jqDom.style.width = '336px';
  const { scrollWidth, clientWidth } = view.field('.report_io_list');
  expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
});

test('a placeholder may be written in capitals', async () => {
  const view = await open({ html: '<DIV FIELD="CHEM_K" DATA_VALUE="units"></DIV>', reply: { element: [k] } });
  expect(view.text()).toBe('mg');
});

test('at a day-first site the day of a result stands so beside other words, too', async () => {
  const placeholders = [
    'data_value="short_date" before="(" after="), in since {{since}}"',
    'data_value="short_date_time" prefix="at "',
    'data_value="date" data_format="DATE" display_format="MM/DD" before="on "',
    'data_value="date" data_format="DATE" display_format="DD/MM/YYYY" prefix="till "',
    'data_value="date" data_format="DATE" display_format="MM/YY" before="of "',
    'relation="all" data_format="DATE"',
  ];
  const view = await open({
    html: placeholders.map(it => `<div field="K" time_limit="any" ${it}></div>`).join(' '),
    reply: {
      element: [
        element('K', [
          ['07/05/2024 09:00:00', '07/05/2024'],
          ['07/04/2024 09:00:00', '07/04/2024'],
          ['07/03/2024 09:00:00', 'Fell on 04/03/2024'],
        ]),
      ],
      others: [{ name: 'since', value: '07/04/2024' }],
    },
    isDayFirst: true,
  });
  expect(view.text()).toBe(
    '(05/07), in since 04/07/2024 at 05/07 09:00 on 05/07 till 05/07/2024 of 07/24 Fell on 04/03/2024 → 04/07/2024 → 05/07/2024',
  );
});

test('a widget that fails leaves its own place empty', async () => {
  const failing = vi.spyOn(DMFishboneQV.prototype, '_buildDataOptionsTpl').mockImplementation(() => {
    throw new Error('odd data');
  });
  onTestFinished(() => failing.mockRestore());
  const html = '<div field="fishbone_chem7"></div><div field="CHEM_K"></div><div field="CHEM_K"></div>';
  const view = await open({ html, reply: { element: [k] } });
  expect(view.text()).toBe('4.2 4.2');
  expect(view.data.quickview_rendered).toBe(true);
});

test('a tap on a marked part leads where that part says, not where the one around it leads', async () => {
  const view = await open({
    html: `<div data-mobile-tab-name="lab"><label>All</label> <b>labs</b>
      <h3 data-mobile-component-name="Glucose" data-mobile-tab-style="ICON" data-mobile-tab-target-id="here">One</h3></div>
      <p id="here">Here</p><p data-mobile-component-name="Nowhere">Plain</p>`,
  });
  const chosen: unknown[] = [];
  watch(view.data, changes => chosen.push(...changes.map(({ value }) => value)));
  for (const selector of ['h3 span', 'h3', 'b', 'label', 'p:last-of-type']) view.field(selector).click();
  expect(chosen).toEqual(['component:Glucose', '', 'component:Glucose', '', 'LAB', '', 'LAB', '']);
  expect(view.field('#here').className).toBe('linkable-section-with-icon');
  expect(view.field('div[data-mobile-tab-name]').className).toBe('linkable-section');
  expect(view.field('p:last-of-type').getAttributeNames()).toEqual(['data-mobile-component-name']);
});

test.each([
  ['missing', () => Promise.resolve(new Response('', { status: 404 })), false],
  ['refused', () => Promise.resolve(new Response('', { status: 503 })), true],
  ['out of reach', () => Promise.reject(new TypeError('Failed to fetch')), true],
  [
    'not coming',
    (signal?: AbortSignal | null) =>
      new Promise<Response>((_resolve, reject) =>
        signal?.addEventListener('abort', () => reject(signal.reason)),
      ),
    true,
  ],
  ['empty', ' ', true],
  ['broken', '<p>{{#labs}}</p>', false],
])('of a report that is %s the chart hears as well', async (_what, html, mayRecover) => {
  const view = await open({ html, css: 'p { color: red }' });
  expect(view.text()).toBe('Quick View Quick View unavailable.');
  expect(view.data.quickview_rendered).toBe(true);
  expect(view.data.api_error).toBe(mayRecover);
  expect(view.jqDom.querySelector('style')).toBeNull();
});

test('a style sheet that is a page, or none at all, makes the report unavailable', async () => {
  const view = await open({ html: '<p>K</p>', css: '<!-- Portal --><!doctype html><h1>Sign in</h1>' });
  expect(view.text()).toBe('Quick View Quick View unavailable.');
});

test.each([
  [{ const_quick_view_url: 'https://a.example/qv' }, 'https://a.example/qv'],
  [
    {
      const_quick_view_url: ' ',
      const_images_folder_path: 'https://b.example/',
      const_default_app_folder: 'c/',
    },
    'https://b.example/c/client/public_web/quickviews/',
  ],
  [
    {
      const_quick_view_url: null,
      const_images_folder_path: 'https://b.example/',
      const_default_app_folder: 'c/',
    },
    'https://b.example/c/client/public_web/quickviews/',
  ],
  [{ const_images_folder_path: 'https://b.example/' }, undefined],
])('%o keep their reports at %s', (config, folder) => {
  expect(reportFolder(config)).toBe(folder);
});

test('a report finds values and rows by name, with what became of a medication', () => {
  const item = [
    { med: 'A', dose: 5, note: '' },
    { med: 'B', dose: '&#36;1' },
    { med: 'C' },
    { med: '', dose: '2' },
    null,
  ];
  const med = [{ discontinued_ind: 1, stopped_ind: 1 }, { stopped_ind: '1' }, {}, { suspended_ind: 1 }];
  const reply = {
    count: 3,
    text: 'none',
    demographics: [{ name: 'since', value: 'Since 03/14/2024' }, { value: 'nameless' }, null],
    meds: [
      { name: 'since', value: '' },
      { name: 'meds', value: '', item, med },
      { name: 'toString', value: 0 },
    ],
  };
  const values = reportValues(reply, text => text.replace('03/14', '14/03'));
  expect({ ...values }).toEqual({
    since: 'Since 14/03/2024',
    toString: '0',
    meds_list: [
      { med: "DC'ED: A", dose: '5' },
      { med: 'STOPPED: B', dose: '$1' },
      { med: 'C' },
      { dose: 'SUSPENDED: 2' },
    ],
  });
});

test('in a report 5/10 is a pain score where it was charted, and a day elsewhere', () => {
  const app = { config: { const_date_format_us_ind: 0 } };
  const utilities = new DaxelMobileUtilities(app as DaxelMobileUtilities['parent']);
  const reply = {
    element: [{ name: 'pain', value: '5/10' }],
    demographics: [{ name: 'since', value: '5/10' }],
  };
  const values = reportValues(reply as never, (text, how) => utilities._parseAndFormatDateContent(text, how));
  expect({ ...values }).toEqual({ pain: '5/10', since: '10/5' });
});

test.each([
  [{ name: 'lab' }, 'LAB'],
  [{ name: 'orders$' }, 'ORD'],
  [{ meaning: 'results' }, 'LAB'],
  [{ meaning: '' }, 'LAB'],
  [{ name: '(' }, undefined],
  [{ name: '(', component: 'GLUCOSE' }, 'component:GLUCOSE'],
  [{ component: 'Lab' }, undefined],
])('an element marked with %o leads to %s', (link, destination) => {
  expect(destinationOf(link, layout)).toBe(destination);
});
