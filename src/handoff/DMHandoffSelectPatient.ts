import type { DAXELMobile } from '../app/DAXELMobile';
import { type PatientRowRecord, type RowIdentity, teamLabels } from '../records/records';
import { markup, onTap, SidePanel } from '../ui';
import { placeInList } from './neighbours';

/** Slides in from the left with the list that the chart was opened from. */
export class DMHandoffSelectPatient {
  private _panel: SidePanel | undefined;

  constructor(
    readonly parent: DAXELMobile,
    /** The page's own record: it tells whose chart is shown. */
    readonly data: RowIdentity & { pt_list: PatientRowRecord[] },
  ) {}

  open(): void {
    const { pt_list } = this.data;
    const shown = placeInList(pt_list, this.data).row;
    const teamOf = teamLabels(pt_list);
    const rows = pt_list.map(
      (row, position) => markup`
        <li><button type="button" class="ui-row" data-position="${position}" ${row === shown && markup`aria-current="true"`}>
          <span><b>${[row.patient_name, teamOf(row)].filter(Boolean).join(', ')}</b> <span class="ui-soft">(${row.location})</span></span>
        </button></li>`,
    );
    const element = markup`
      <div class="k7r-jq-dm-handoff-select-patient-panel">
        <h2>Select a Patient:</h2>
        <ul class="ui-list ui-long">${rows}</ul>
      </div>`.toElement();
    onTap(
      element,
      (_tap, { dataset }) => {
        const row = pt_list[Number(dataset.position)];
        this.close();
        if (row) this.parent.mediator.broadcast('SetHandoffPatient', [row]);
      },
      { on: '[data-position]' },
    );
    const panel = new SidePanel(element, {
      side: 'left',
      label: 'Patients',
      onClosed: () => panel.dispose(), // the next time it shows the list as it is then
    });
    this._panel = panel;
    panel.open();
    element.querySelector('[aria-current]')?.scrollIntoView({ block: 'center' });
  }

  close(): void {
    this._panel?.close();
  }
}
