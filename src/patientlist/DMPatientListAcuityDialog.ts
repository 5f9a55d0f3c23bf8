import type { DAXELMobile } from '../app/DAXELMobile';
import type { PageComponentPlace } from '../chart/PageComponent';
import { DMHandoffAcuityComponent } from '../plans/DMHandoffAcuityComponent';
import { PartDialog, partDefinition, type RowDialogData } from './PartDialog';

export class DMPatientListAcuityDialog extends PartDialog {
  protected override readonly _title = 'Set Acuity';

  constructor(parent: DAXELMobile, data: RowDialogData) {
    super('DMPatientListAcuityDialog', parent, data);
  }

  protected override _createPart(place: Omit<PageComponentPlace, 'comp_def'>): DMHandoffAcuityComponent {
    const comp_def = partDefinition({ header_title: 'Acuity' });
    return new DMHandoffAcuityComponent(this.parent, { ...place, comp_def });
  }

  protected override _saved(): void {
    this.parent.showNotification('All changes saved successfully.', { type: 'success' });
  }
}
