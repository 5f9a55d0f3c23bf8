import { openHandoff } from '../handoff/openHandoff';
import type { PatientRowRecord } from '../records/records';
import { markup, openPopup } from '../ui';
import { contactsOf, messageContact } from './messageContact';
import type { RowsOwner } from './PatientRows';
import { openAcuity, openAddTask, openDischargePlan, openTaskList } from './rowDialogs';

type Entry = [icon: string, label: string, act: () => void];

/** All that can be done with a patient. */
export function openRowMenu(
  list: Pick<RowsOwner, 'parent' | 'tasks' | 'selection' | 'teamLabel' | 'providers'>,
  row: PatientRowRecord,
  closeRow: () => void,
): void {
  const { parent, tasks, selection } = list;
  const areSaved = () => tasks.areSaved();
  const contacts = contactsOf(row, list.providers, parent.userId);
  const entries: Entry[] = [
    ['calendar', 'DC Plan', () => openDischargePlan(parent, row)],
    ['plus', 'Add Task', () => openAddTask(parent, row)],
    ['quickview', 'Open QuickView', () => openHandoff(parent, row, areSaved)],
    ['tasks', 'Open Task List', () => areSaved() && openTaskList(parent, row)],
    ['acuity', 'Set Acuity', () => areSaved() && openAcuity(parent, row)],
    ...contacts.map(
      (contact): Entry => ['mail', contact.label, () => void messageContact(parent, row, contact)],
    ),
    ['remove', 'Remove patient', () => selection.askToRemove(row)],
    ['select', 'Select patients', () => selection.open()],
  ];
  const menu = markup`
    <div>
      <p class="ui-menu-head"><b>${row.patient_name}</b><br>${list.teamLabel(row) || row.team}</p>
      ${entries.map(
        ([icon, label]) =>
          markup`<button type="button" class="${icon === 'remove' && 'ui-danger'}"><ui-icon name="${icon}"></ui-icon>${label}</button>`,
      )}
    </div>`.toElement();
  const popup = openPopup(menu, { menu: true, dim: true, label: `Actions for ${row.patient_name}` });
  for (const [index, button] of menu.querySelectorAll('button').entries())
    button.addEventListener('click', () => {
      popup.close();
      closeRow();
      entries[index]?.[2]();
    });
}
