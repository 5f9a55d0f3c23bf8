import { DAXELMobile } from '../src/app/DAXELMobile';
import '../src/screens'; // with the styles of all screens, as in the app
import { renderTemplate } from '../src/framework';
import { markup, pages } from '../src/ui';
import { nextChart, switchCharts } from './chart';
import { DMBenchPage } from './DMBenchPage';
import { type BenchRow, DMBenchRow, rowTemplate } from './DMBenchRow';
import { inboxList, switchFolders } from './inboxList';
import { median, ratioOf, untilLaidOut } from './median';
import { patientList } from './patientList';
import { quickView } from './quickView';

const app = new DAXELMobile('http://localhost', '4.10.0', '', '');

function rows(count: number): BenchRow[] {
  return Array.from({ length: count }, (_, index) => ({
    name: `ADAMS, PAT ${index}`,
    room: `4W ${index}`,
    taps: 0,
  }));
}

/** 500 component rows on screen, against the same markup rendered in one piece. */
function componentRows(): number {
  const list = markup`<ul></ul>`.toElement();
  document.body.append(list);
  const onePiece = () => {
    list.replaceChildren();
    return untilLaidOut(() => {
      list.append(renderTemplate(`{{#rows}}${rowTemplate}{{/rows}}`, { rows: rows(500) }).toFragment());
    });
  };
  const components = () => {
    list.replaceChildren();
    let made: DMBenchRow[] = [];
    const time = untilLaidOut(() => {
      made = rows(500).map(row => new DMBenchRow(app, row));
      list.append(...made.map(row => row.render()));
    });
    for (const row of made) row.destroy();
    return time;
  };
  const ratio = ratioOf(components, onePiece);
  list.remove();
  return ratio;
}

/** The heading of a page with 500 rows drawn again, against the whole page. */
function partialRedraw(): number {
  const page = new DMBenchPage(app, { title: 'First', rows: rows(500) });
  document.body.append(page.render());
  const heading = median(() =>
    untilLaidOut(() => {
      page.data.title += '.';
      page.flush();
    }),
  );
  const whole = median(() =>
    untilLaidOut(() => {
      page.data.rows = rows(500);
      page.flush();
    }),
  );
  page.destroy();
  return heading / whole;
}

/** Opens a page with ten components and goes back, again and again. */
async function openAndClose(times: number): Promise<void> {
  for (let time = 0; time < times; time++) {
    const page = new DMBenchPage(app, { title: `Page ${time}`, rows: rows(10) });
    app.openPage(page.render(), () => page.destroy(), true);
    await Promise.resolve();
    app.goBack();
    await Promise.resolve();
  }
}

pages.show(markup`<div class="ui-page"><main class="ui-content"><h1>Bench</h1></main></div>`.toElement());
const bench = {
  componentRows,
  partialRedraw,
  openAndClose,
  patientList,
  inboxList,
  switchFolders,
  nextChart,
  switchCharts,
  quickView,
};
export type Bench = typeof bench;
Object.assign(window, { bench });
