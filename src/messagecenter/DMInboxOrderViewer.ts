import type { DAXELMobile } from '../app/DAXELMobile';
import { ComponentBase, type ComponentDefaults, loadingPage } from '../framework';
import { onActions } from '../ui';
import template from './DMInboxOrderViewer.html?raw';
import { decideOrder } from './decideOrder';
import { orderTitle } from './describeOrder';
import './folderPages.css';
import { noteText } from './noteText';
import type { MessageCenterItem } from './records';
import { showPatient } from './showPatient';

interface OrderViewerData {
  person_id: number;
  encntr_id: number;
  encntr_class: string;
  person_name: string;
  folder?: string;
  order_id: number;
  order_notification_id: number;
  order_detail: MessageCenterItem['order_detail'];
  order_title: string;
  order_status: string;
  order_provider: string;
  /** What waits to be done with it. */
  order_action: string;
}

const defaults: ComponentDefaults<DMInboxOrderViewer> = {
  templates: { k7r_tpl_dm_inbox_order_viewer_page: template },
  loadingTemplate: loadingPage,
};

/** One order that waits for the user's signature: to co-sign or to refuse. */
export class DMInboxOrderViewer extends ComponentBase<OrderViewerData> {
  constructor(parent: DAXELMobile, data: OrderViewerData) {
    super('DMInboxOrderViewer', defaults, parent, data);
    showPatient(this, data);
    this.init();
  }

  protected override _render(): HTMLElement {
    const page = this.renderTemplate('k7r_tpl_dm_inbox_order_viewer_page', this._buildDataOptionsTpl());
    onActions(page, {
      back: () => this.parent.closePage(this.jqDom),
      sign: () => void this._decide('COSIGN'),
      reject: () => void this._decide('REJECT'),
    });
    return page;
  }

  _buildDataOptionsTpl() {
    const { order_detail, ...data } = this._data;
    const { order_title: subject, order_action: task_activity } = data;
    const [order_date] = order_detail.creation_dt_tm.split(' ');
    return {
      ...data,
      order_title: orderTitle({ subject, task_activity }),
      order_detail: noteText(order_detail.detail_display),
      order_date: this.parent.daxelMobileUtilities._parseAndFormatDateContent(order_date),
    };
  }

  private async _decide(action: Parameters<typeof decideOrder>[2]): Promise<void> {
    const { order_title: subject, order_action: task_activity, encntr_id: encounter_id } = this._data;
    const order = { ...this._data, subject, task_activity, encounter_id };
    if (await decideOrder(this, order, action)) this.parent.closePage(this.jqDom);
  }
}
