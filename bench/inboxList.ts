import { seedNavigation } from '../demo/hospital/navigation';
import { seedPatients } from '../demo/hospital/patients';
import { DAXELMobile } from '../src/app/DAXELMobile';
import { DMInboxList } from '../src/inbox/DMInboxList';
import { type ReminderRecord, readReminder } from '../src/reminders/records';
import { markup, ownMarkup } from '../src/ui';
import { ratioOf, untilLaidOut } from './median';

const wholeHouse = 37;
const features = [{ feature_name: 'REMINDERS', active: true }];
const folders = { message_center_ind: 1, const_mobile_message_center_folders_available: 'notify,documents' };

/** An alert about each of 500 patients. */
function seedAlerts(): ReminderRecord[] {
  const rows = seedPatients(seedNavigation().teams).rows.filter(row => row.team_id === wholeHouse);
  return rows.map((row, index) =>
    readReminder({
      reminder_id: index + 1,
      reminder_dt_tm: '01/05/2027 08:00:00',
      reminder_type: 'RESULT',
      reminder_class: 'RULE',
      read_ind: index % 2,
      seen_ind: 1,
      events: [{ desc: 'Potassium', value: '5.6', units: 'mmol/L', status_ind: 3 }],
      regarding: { ...row, display_name: row.patient_name },
    }),
  );
}

/** A list whose hospital answers at once; its alerts come with the first batch. */
async function openList(alerts: readonly ReminderRecord[]) {
  const app = new DAXELMobile('http://localhost', '4.10.0', '', '');
  const reply = ({ last_reminder_id }: { last_reminder_id?: number | null }) => ({
    conversations: [],
    reminders: last_reminder_id ? [] : alerts,
    list: [],
  });
  const apiCall = (...[, , request, succeed]: [unknown, unknown, object, (answer: object) => void]) =>
    succeed(reply(request));
  Object.assign(app, { apiCall, appFeatures: features, config: folders, password: 'demo' });
  const page = markup`<div class="ui-page ui-active"></div>`.toElement();
  document.body.append(page);
  const list = new DMInboxList(app);
  page.append(list.render());
  await new Promise(resolve => setTimeout(resolve));
  return { list, page };
}

/** 500 alerts on screen, against the markup of their rows in one piece; and one that comes, against that first drawing. */
export async function inboxList(): Promise<{ rows: number; push: number }> {
  const alerts = seedAlerts();
  const { list, page } = await openList(alerts);
  list.data.items_shown = alerts.length;
  const firstDrawing = () => {
    list.rows.clear();
    return untilLaidOut(() => list.show());
  };
  firstDrawing();
  if (list.rows.shown.length !== alerts.length) throw new Error('Not all alerts are on screen.');
  const { element } = list.rows;
  const rows = ownMarkup(element.outerHTML.replace(/<svg.*?<\/svg>/gs, ''));
  const onePiece = () => {
    element.remove();
    const piece = document.createElement('div');
    page.append(piece);
    const time = untilLaidOut(() => piece.append(rows.toFragment()));
    piece.replaceWith(element);
    return time;
  };
  let id = alerts.length;
  const push = () => {
    const [alert] = alerts;
    return untilLaidOut(() => list.add(readReminder({ ...alert, reminder_id: ++id })));
  };
  const figures = { rows: ratioOf(firstDrawing, onePiece), push: ratioOf(push, firstDrawing) };
  list.destroy();
  page.remove();
  return figures;
}

let switched: ReturnType<typeof openList> | undefined;

/** To another folder and back. The list stays, as in the app. */
export async function switchFolders(times: number): Promise<void> {
  switched ??= openList(seedAlerts().slice(0, 30));
  const { list } = await switched;
  for (let time = 0; time < times; time++)
    for (const folder of ['documents', 'notify']) {
      list.open(folder);
      await new Promise(resolve => setTimeout(resolve));
    }
  await new Promise(resolve => setTimeout(resolve, 100)); // what was drawn last is let go
}
