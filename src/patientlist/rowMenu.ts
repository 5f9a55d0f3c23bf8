import type { DAXELMobile } from '../app/DAXELMobile';
import { openHandoff } from '../handoff/openHandoff';
import { type PatientRowRecord, teamName } from '../records/records';
import { type MenuEntry, markup, openMenu } from '../ui';
import { contactsOf, messageContact } from './messageContact';
import type { RowsSurroundings } from './PatientRows';
import { detailsOf, openAcuity, openAddTask, openDischargePlan, openTaskList } from './rowDialogs';

/** All that can be done with a patient. */
export function openRowMenu(
  parent: DAXELMobile,
  { patients, tasks, selection }: Pick<RowsSurroundings, 'patients' | 'tasks' | 'selection'>,
  row: PatientRowRecord,
  closeRow: () => void,
): void {
  const areSaved = () => tasks.areSaved();
  const contacts = contactsOf(row, patients.providers, parent.userId);
  const entries: MenuEntry[] = [
    { icon: 'calendar', label: 'DC Plan', act: () => openDischargePlan(parent, row) },
    { icon: 'plus', label: 'Add Task', act: () => openAddTask(parent, row) },
    { icon: 'quickview', label: 'Open QuickView', act: () => openHandoff(parent, row, areSaved) },
    { icon: 'tasks', label: 'Open Task List', act: () => areSaved() && openTaskList(parent, row) },
    { icon: 'acuity', label: 'Set Acuity', act: () => areSaved() && openAcuity(parent, row) },
    ...contacts.map(contact => ({
      icon: 'mail',
      label: contact.label,
      act: () => void messageContact(parent, row, contact),
    })),
    { icon: 'remove', label: 'Remove patient', isDanger: true, act: () => selection.askToRemove(row) },
    { icon: 'select', label: 'Select patients', act: () => selection.open() },
  ];
  openMenu(
    entries.map(({ act, ...entry }) => ({
      ...entry,
      act: () => {
        closeRow();
        act();
      },
    })),
    {
      label: `Actions for ${row.patient_name}`,
      head: markup`<b>${row.patient_name}</b><br>${detailsOf(row)}<br>${patients.teamLabel(row) || teamName(row)}`,
    },
  );
}
