import { seedNavigation } from '../demo/hospital/navigation';
import { seedPatients } from '../demo/hospital/patients';
import { DAXELMobile } from '../src/app/DAXELMobile';
import { DMPatientList } from '../src/patientlist/DMPatientList';
import { readOptions } from '../src/patientlist/options';
import { markup, ownMarkup } from '../src/ui';
import { middleOf, ratioOf, untilLaidOut } from './median';

const wholeHouse = 37;

/** An application object whose hospital answers at once, with 500 patients. */
function busyApp(): DAXELMobile {
  const app = new DAXELMobile('http://localhost', '4.10.0', '', '');
  const { teams } = seedNavigation();
  const patients = seedPatients(teams).rows.filter(row => row.team_id === wholeHouse);
  const reply = { patients, providers: [], cols: [], team_list: [] };
  const apiCall = (...[, , , succeed]: [unknown, unknown, unknown, (answer: object) => void]) =>
    succeed(reply);
  return Object.assign(app, { apiCall, userPrefs: { team_list: [] } });
}

/**
 * 500 patients on screen, against the markup of their rows rendered in one piece; and against that first drawing a
 * search, in its slower direction, a change in one row, and the same patients loaded again.
 */
export async function patientList(): Promise<{
  rows: number;
  search: number;
  change: number;
  reload: number;
}> {
  const app = busyApp();
  const page = markup`<div class="ui-page ui-active"></div>`.toElement();
  document.body.append(page);
  const options = readOptions(localStorage, {});
  const data = { view_selected: 'Night', option_menu_config: options } as const;
  const list = new DMPatientList(app, { _refreshListContentRoleSelectors() {} }, data);
  const drawn = () =>
    new Promise<void>(resolve => app.mediator.add('Bench', { onPtListRendered: () => resolve() }));
  const isDrawn = drawn();
  page.append(list.render());
  await isDrawn;
  list.flush();
  const patients = list._data.patient_list ?? [];
  const element = list.jqDom.querySelector('.k7r-jq-dm-patient-list-table-body');
  if (element?.children.length !== 500) throw new Error('Not all patients are on screen.');

  /** Other options draw every row anew. */
  const firstDrawing = () =>
    untilLaidOut(() => {
      app.mediator.broadcast('OptionMenuConfigUpdated', [{ ...options }]);
      list.flush();
    });
  const search = (text: string) =>
    untilLaidOut(() => {
      app.mediator.broadcast('NewPtListFilter', [text]);
      list.flush();
    });
  const change = () =>
    untilLaidOut(() => {
      const [row] = patients.slice(250);
      if (row)
        app.mediator.broadcast('ChangeAcuityInd', [
          row.acuity_ind === 1 ? 2 : 1,
          row.person_id,
          wholeHouse,
          '',
        ]);
      list.flush();
    });
  const rows = ownMarkup(element.outerHTML.replace(/<svg.*?<\/svg>/gs, ''));
  const onePiece = () => {
    const other = document.createElement('div');
    page.append(other);
    const time = untilLaidOut(() => other.append(rows.toFragment()));
    other.remove();
    return time;
  };

  const figures = {
    rows: ratioOf(firstDrawing, onePiece),
    search: ratioOf(() => Math.max(search('al'), search('')), firstDrawing),
    change: ratioOf(change, firstDrawing),
  };
  const reloads: number[] = [];
  for (let run = 0; run < 21; run++) {
    const first = firstDrawing();
    const start = performance.now();
    const isLoaded = drawn();
    app.mediator.broadcast('PatientAdded');
    await isLoaded;
    untilLaidOut(() => list.flush());
    reloads.push((performance.now() - start) / first);
  }
  list.destroy();
  page.remove();
  return { ...figures, reload: middleOf(reloads) };
}
