import { seedNavigation } from '../demo/hospital/navigation';
import { seedPatients } from '../demo/hospital/patients';
import { DAXELMobile } from '../src/app/DAXELMobile';
import { DMPatientList } from '../src/patientlist/DMPatientList';
import { readOptions } from '../src/patientlist/options';
import { markup, ownMarkup } from '../src/ui';
import { ratioOf, untilLaidOut } from './median';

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
export function patientList(): { rows: number; search: number; change: number; reload: number } {
  const app = busyApp();
  const page = markup`<div class="ui-page ui-active"></div>`.toElement();
  document.body.append(page);

  const open = () => {
    const data = { view_selected: 'Night', option_menu_config: readOptions(localStorage, {}) } as const;
    const list = new DMPatientList(app, { _refreshListContentRoleSelectors() {} }, data);
    page.append(list.render());
    list.flush();
    return list;
  };
  let list = open();
  const firstDrawing = () => {
    list.destroy();
    return untilLaidOut(() => {
      list = open();
    });
  };
  const search = (text: string) =>
    untilLaidOut(() => {
      app.mediator.broadcast('NewPtListFilter', [text]);
      list.flush();
    });
  const change = () =>
    untilLaidOut(() => {
      const ptData = list._data.patient_list?.[250];
      if (ptData)
        app.mediator.broadcast('ChangeAcuityInd', [
          ptData.acuity_ind === 1 ? 2 : 1,
          ptData.person_id,
          wholeHouse,
          '',
        ]);
      list.flush();
    });
  const reload = () =>
    untilLaidOut(() => {
      app.mediator.broadcast('PatientAdded');
      list.flush();
    });

  const drawn = list.jqDom.querySelector('.k7r-jq-dm-patient-list-table-body')?.outerHTML ?? '';
  const rows = ownMarkup(drawn.replace(/<svg.*?<\/svg>/gs, ''));
  const onePiece = () => {
    list.destroy();
    const time = untilLaidOut(() => page.append(rows.toFragment()));
    page.replaceChildren();
    return time;
  };
  const figures = {
    rows: ratioOf(firstDrawing, onePiece),
    search: ratioOf(() => Math.max(search('al'), search('')), firstDrawing),
    change: ratioOf(change, firstDrawing),
    reload: ratioOf(reload, firstDrawing),
  };
  list.destroy();
  page.remove();
  return figures;
}
