import type { DAXELMobile } from '../app/DAXELMobile';
import type { PatientListProviderRecord, PatientRowRecord } from '../patientlist/records';
import { markup, SidePanel } from '../ui';
import { readNavFilter } from './records';

declare module '../start/classes' {
  interface ScreenClasses {
    DMNavPanel: typeof DMNavPanel;
  }
}

/** The place of the navigation panel. It stands over the page in a layer of its own. */
export class DMNavPanel {
  private readonly _panel = new SidePanel(
    markup`<p class="ui-card">This panel is still to come.</p>`.toElement(),
    {
      side: 'left',
    },
  );

  constructor(
    readonly parent: DAXELMobile,
    readonly parentPageType: 'PATIENT_LIST' | 'INBOX',
  ) {
    parent.session.signal.addEventListener('abort', () => this._panel.dispose());
    parent.mediator.add('DMNavPanel', {
      onGetTeamSelections: () => readNavFilter(parent.userPrefs.nav_history?.[0]?.nav_filter),
    });
  }

  openPanel(): void {
    this._panel.open();
  }

  /** For a user who has not chosen any teams yet. */
  openPanelByPatientListOverlay(): void {
    if (!this.parent.userPrefs.nav_history?.length) this.openPanel();
  }

  /** Offers the roles of newly loaded patients as filters. */
  _refreshListContentRoleSelectors(
    _patients: PatientRowRecord[],
    _providers: PatientListProviderRecord[],
  ): void {}
}
