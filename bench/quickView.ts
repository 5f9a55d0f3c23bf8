import dayjs from 'dayjs';
import { DAXELMobile } from '../src/app/DAXELMobile';
import { contentOf, showPage } from '../src/app/text/foreignPage';
import { DMQuickView } from '../src/quickview/DMQuickView';
import { element, fluid } from '../src/quickview/sampleElements';
import { samplePlace } from '../src/testing/samplePlace';
import { markup, ownMarkup } from '../src/ui';
import { ratioOf, untilLaidOut } from './median';

const results = ['Na', 'K', 'Cl', 'CO2', 'BUN', 'Creatinine', 'GlucoseLevel'].map(name => `CHEM_${name}`);

/** A thousand elements with a week of results each. */
function largeReply() {
  const dates = Array.from({ length: 28 }, (_, index) =>
    dayjs()
      .subtract(index * 6, 'hour')
      .format('MM/DD/YYYY HH:mm:ss'),
  );
  const names = [
    ...results,
    ...Array.from({ length: 1000 - results.length }, (_, index) => `Element_${index}`),
  ];
  const now = new Date().toISOString();
  return {
    element: [
      ...names.map(name =>
        element(
          name,
          dates.map(date => [date, '4.2']),
        ),
      ),
      {
        element_name: 'io',
        io: Array.from({ length: 20 }, () => fluid('Intake::Oral::Water', [1, 2, 3, 4], now)),
      },
    ],
  };
}

const report = [
  ...Array.from(
    { length: 85 },
    (_, index) => `<p>Value ${index}: <span><div field="Element_${index * 10}"></div></span></p>`,
  ),
  ...Array(5).fill('<div field="fishbone_chem7" show_prior="true" show_dates="true"></div>'),
  ...Array(5).fill(
    `<div field="result_flowsheet" field_list='${JSON.stringify(results)}' column_cnt="6"></div>`,
  ),
  ...Array(5).fill('<div field="io" display_template="TABLE_THREE_SHIFT"></div>'),
].join('');

/** A report with a hundred placeholders, filled and on screen, against the markup that it ends as. */
export async function quickView(): Promise<number> {
  const app = new DAXELMobile('http://localhost', '4.10.0', '', '');
  app.config.const_quick_view_url = 'http://localhost/';
  const reply = largeReply();
  Object.assign(app, {
    apiCall: (...[, , , succeed]: [unknown, unknown, unknown, (answer: object) => void]) => succeed(reply),
  });
  window.fetch = async address =>
    new Response(String(address).endsWith('.html') ? report : 'p { margin: 0 }');
  const files = { html_file: 'qv.html', css_file: 'qv.css' };
  const component = new DMQuickView(app, samplePlace('Quick View', {}, files));
  const page = markup`<div class="ui-page ui-active"></div>`.toElement();
  document.body.append(page);
  page.append(component.render());
  await component.whenReady();

  const draw = () =>
    untilLaidOut(() => {
      page.replaceChildren(component.render());
    });
  draw();
  const drawn = contentOf(component.jqDom.querySelector('foreign-page'));
  const body = drawn?.querySelector('body');
  if (!(drawn instanceof ShadowRoot) || !body || body.querySelectorAll('table').length < 15)
    throw new Error('The report is not there');
  const result = ownMarkup(body.innerHTML);
  const onePiece = () => {
    page.replaceChildren();
    return untilLaidOut(() => {
      const frame = page.appendChild(document.createElement('foreign-page'));
      const copy = showPage(frame, result.toFragment(), '');
      copy.className = body.className;
      const root = copy.getRootNode();
      if (root instanceof ShadowRoot) root.adoptedStyleSheets = drawn.adoptedStyleSheets;
    });
  };
  const ratio = ratioOf(draw, onePiece);
  component.destroy();
  page.remove();
  return ratio;
}
