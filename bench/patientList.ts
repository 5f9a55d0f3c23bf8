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
 * 500 patients on screen, against the markup of their rows rendered in one piece; and a search, in its slower
 * direction, against the first drawing.
 */
export function patientList(): { rows: number; search: number } {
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

  const rows = ownMarkup(list.rows.element.outerHTML.replace(/<svg.*?<\/svg>/gs, ''));
  const onePiece = () => {
    list.destroy();
    const time = untilLaidOut(() => page.append(rows.toFragment()));
    page.replaceChildren();
    return time;
  };
  const figures = {
    rows: ratioOf(firstDrawing, onePiece),
    search: ratioOf(() => Math.max(search('al'), search('')), firstDrawing),
  };
  list.destroy();
  page.remove();
  return figures;
}
