import type { DAXELMobile } from '../app/DAXELMobile';
import { markup } from '../ui';

declare module '../start/classes' {
  interface ScreenClasses {
    DMPatientListPage: typeof DMPatientListPage;
  }
}

/** The place of the patientlist page, which is still to come. */
export class DMPatientListPage {
  private readonly _page = markup`
    <div class="ui-page" location_hash="patient-list">
      <header class="ui-header"><h1>Patients</h1></header>
      <main class="ui-content"><p>This page is still to come.</p></main>
    </div>`.toElement();

  constructor(
    readonly parent: DAXELMobile,
    readonly data: { is_inbox_opened_as_quick_notification_viewer?: boolean } = {},
  ) {}

  render(): HTMLElement {
    return this._page;
  }

  async whenReady(): Promise<void> {}

  destroy(): void {
    this._page.remove();
  }
}
