import { openHandoff } from '../handoff/openHandoff';
import type { PatientRowRecord } from '../patients/records';
import { markup, openPopup } from '../ui';
import type { RowsOwner } from './PatientRows';
import { openAcuity, openTaskList } from './rowDialogs';

/** What else can be done with a patient, at the button that asked for it. */
export function openRowMenu(
  list: Pick<RowsOwner, 'parent' | 'tasks' | 'selection' | 'teamLabel'>,
  row: PatientRowRecord,
  button: HTMLElement,
  closeRow: () => void,
): void {
  const { parent, tasks, selection } = list;
  const areSaved = () => tasks.areSaved();
  const entries: [icon: string, label: string, act: () => void][] = [
    ['quickview', 'Open QuickView', () => openHandoff(parent, row, areSaved)],
    ['tasks', 'Open Task List', () => areSaved() && openTaskList(parent, row)],
    ['acuity', 'Set Acuity', () => areSaved() && openAcuity(parent, row)],
    ['remove', 'Remove patient', () => selection.askToRemove(row)],
    ['select', 'Select patients', () => selection.open()],
  ];
  const team = list.teamLabel(row);
  const menu = markup`
    <div>
      <p class="k7r-dm-row-menu-patient"><b>${row.patient_name}</b>${team && markup`<br>${team}`}</p>
    </div>`.toElement();
  const popup = openPopup(menu, { at: button, menu: true, label: `More actions for ${row.patient_name}` });
  for (const [icon, label, act] of entries) {
    const entry =
      markup`<button type="button"><ui-icon name="${icon}"></ui-icon>${label}</button>`.toElement();
    entry.addEventListener('click', () => {
      popup.close();
      closeRow();
      act();
    });
    menu.append(entry);
  }
}
