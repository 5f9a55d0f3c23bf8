import type { DAXELMobile } from '../app/DAXELMobile';
import { ask } from '../app/requests/ask';
import { isRefusal } from '../app/requests/ServerRefusal';
import { readLayout } from '../chart/layout';
import { chartOf, type PageComponentPlace } from '../chart/PageComponent';
import type { ComponentDefinition } from '../chart/resources';
import type { Reject, Resolve } from '../framework';
import { DMHandoffDischargePlan } from '../plans/DMHandoffDischargePlan';
import { PartDialog, partDefinition, type RowDialogData } from './PartDialog';

const planClass = 'k7r.daxel.DischPlanComponent';

export class DMPatientListDischargePlanDialog extends PartDialog {
  protected override readonly _title = 'Discharge Plan';
  protected override readonly _hasBanner = false;
  /** As the patient's page has it. */
  private _definition: ComponentDefinition | undefined;

  constructor(parent: DAXELMobile, data: RowDialogData) {
    super('DMPatientListDischargePlanDialog', parent, data, [{ method: '_fetchConfigInfo' }]);
  }

  async _fetchConfigInfo(resolve: Resolve, reject: Reject): Promise<void> {
    const { parent, signal } = this;
    const resource = '/data_page/config/get';
    const request = { ...chartOf(this._data), page_id: this._data.page_id, mobile_ind: 1 as const };
    let isOfOtherTeam = false;
    try {
      const { compdef } = readLayout(await ask(parent, resource, request, { signal }));
      if (compdef.length < 2) {
        isOfOtherTeam = true;
        parent.mediator.broadcast('SetTeamFilter');
        throw new Error('The layout is empty');
      }
      this._definition = compdef.find(({ comp_class }) => comp_class === planClass);
      resolve();
    } catch (failure) {
      const context = { component: this.className, method: '_fetchConfigInfo', resource, payload: request };
      parent.reportFailure(failure, context);
      // A broken connection says nothing about the team.
      const why = isOfOtherTeam || isRefusal(failure) ? ' The patient is not assigned to this team.' : '';
      parent.showNotification(`Failed to load the discharge-plan.${why} Error: ${parent.errorCode}`, {
        type: 'error',
      });
      this.timeout(() => parent.closePage(this.jqDom), 3000);
      reject(failure);
    }
  }

  protected override _createPart(place: Omit<PageComponentPlace, 'comp_def'>): DMHandoffDischargePlan {
    const comp_def = partDefinition({ comp_class: planClass, ...this._definition });
    return new DMHandoffDischargePlan(this.parent, { ...place, comp_def, is_dialog: true });
  }

  /** Services outside the team clear the patient, too: the plan itself says what its reader may change. */
  protected override _isReadOnly(): boolean {
    return false;
  }

  protected override _saved(): void {
    const { parent } = this;
    parent.showNotification('Changes saved successfully.', { type: 'success' });
    parent.mediator.broadcast('DischargePlanItemUpdate');
    parent.closePage(this.jqDom);
  }
}
