import { seedHandoff } from '../demo/hospital/handoff';
import { seedNavigation } from '../demo/hospital/navigation';
import { seedPatients } from '../demo/hospital/patients';
import { DAXELMobile } from '../src/app/DAXELMobile';
import { answerLists } from '../src/app/requests/answerLists';
import { DMHandoffNew } from '../src/handoff/DMHandoffNew';
import { middleOf, untilLaidOut } from './median';

const { rows } = seedPatients(seedNavigation().teams);
const pt_list = rows.filter(row => row.team_id === 37);
const { layout } = seedHandoff();
/** Forty components, all shown at once. The report on fluids has no empty answer. */
const entries = layout.filter(({ comp_class }) => !/QuickView|IOTable/.test(comp_class));
const compdef = Array.from({ length: 40 }, (_, index) => ({ ...entries[index % entries.length] }));

/** Every list that is asked for, empty. */
const nothing = Object.fromEntries(
  Object.values(answerLists).flatMap(names => [names ?? []].flat().map(name => [name, []])),
);
const replies: Record<string, object> = {
  '/data_page/config/get': { page_id: 1, compdef },
  '/pt_data/demographics/get': { patient_name: 'ADAMS, PAT' },
  '/pt_data/input/get': { elements: Array.from({ length: 5 }, () => ({ value: '', values: [] })) },
};

/** An application object whose hospital answers at once. */
function quickApp(): DAXELMobile {
  const app = new DAXELMobile('http://localhost', '4.10.0', '', '');
  const apiCall = (
    ...[, resource, , succeed]: [unknown, string, unknown, ((answer: object) => void) | undefined]
  ) => succeed?.(replies[resource] ?? nothing);
  return Object.assign(app, { apiCall });
}

/** How long it takes until the answers have been drawn and laid out. */
async function untilShown(work: () => void): Promise<number> {
  const start = performance.now();
  work();
  for (let step = 0; step < 100; step++) await Promise.resolve();
  return untilLaidOut(() => {}) + performance.now() - start;
}

const app = quickApp();
let chart: DMHandoffNew | undefined;

function open(): void {
  const [first] = pt_list;
  if (!first) throw new Error('Nobody is on the list');
  chart = new DMHandoffNew(app, { ...first, pt_list, team_info: [] });
  app.openPage(chart.render(), null, true);
}

function goOn(): void {
  chart?.jqDom.querySelector<HTMLElement>('[data-action="next"]')?.click();
}

/** The next patient in a chart of forty components, against the opening just before it. */
export async function nextChart(): Promise<number> {
  localStorage.setItem('show_overlay', 'false');
  const ratios: number[] = [];
  for (let run = 0; run < 31; run++) {
    const opening = await untilShown(open);
    ratios.push((await untilShown(goOn)) / opening);
    app.goBack();
    await Promise.resolve();
  }
  return middleOf(ratios);
}

/** Goes from patient to patient in one chart. */
export async function switchCharts(times: number): Promise<void> {
  if (!chart?.jqDom.isConnected) await untilShown(open);
  for (let time = 0; time < times; time++) await untilShown(goOn);
}
