import { type PatientRowRecord, teamName } from '../records/records';
import { dialogPage, markup } from '../ui';
import './removalDialog.css';

/** Asks to confirm that these patients leave their teams' lists. */
export function removalDialog(
  rows: readonly PatientRowRecord[],
  { onRemove, onCancel }: { onRemove(): void; onCancel(): void },
): HTMLElement {
  const isOne = rows.length === 1;
  const page = dialogPage(
    { title: 'Remove Patients' },
    markup`
      <h2>Do you want to remove ${isOne ? 'this patient' : `these ${rows.length} patients`} ?</h2>
      <p>Please review and confirm the removal of the following patient${isOne ? '' : 's'}. Remember that this patient list is shared with other providers.</p>
      <ol class="k7r-dm-removed-patients">
        ${rows.map(row => markup`<li><b>${row.patient_name}</b> (${row.mrn})<br><span class="ui-soft">${teamName(row)}</span></li>`)}
      </ol>
      <div class="ui-buttons">
        <button type="button" class="ui-button ui-primary ui-danger">Remove</button>
        <button type="button" class="ui-button">Cancel</button>
      </div>`,
  );
  const [remove, cancel] = page.querySelectorAll('.ui-buttons > button');
  remove?.addEventListener('click', onRemove);
  cancel?.addEventListener('click', onCancel);
  return page;
}
