import type { DAXELMobile } from '../app/DAXELMobile';
import type { PageComponentPlace } from '../chart/PageComponent';
import { DMHandoffTaskList } from '../handoff/DMHandoffTaskList';
import { PartDialog, partDefinition, type RowDialogData } from './PartDialog';

export class DMPatientListTaskListDialog extends PartDialog {
  protected override readonly _title = 'Task List';

  constructor(parent: DAXELMobile, data: RowDialogData) {
    super('DMPatientListTaskListDialog', parent, data);
  }

  protected override _createPart(place: Omit<PageComponentPlace, 'comp_def'>): DMHandoffTaskList {
    const { element_label, comp_options, element_type_id, storage_level } = this._data.handoff_fields ?? {};
    const comp_def = partDefinition({
      header_title: element_label,
      comp_options,
      daxel_options: { element_type_id, storage_level },
    });
    return new DMHandoffTaskList(this.parent, { ...place, comp_def });
  }

  protected override _saved(): void {
    this.parent.showNotification('All changes saved successfully.', { type: 'success' });
  }
}
