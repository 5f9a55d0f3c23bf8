import type { DAXELMobile } from '../app/DAXELMobile';
import { listOf, numberOf, recordReader, textOf } from '../app/requests/reading';
import type { PageComponentData, PageComponentPlace } from '../chart/PageComponent';
import { type ComponentDefaults, type ComponentOptions, opaque } from '../framework';
import { readOptions } from './componentOptions';
import './DMHandoffOrders.css';
import { ChartDisplay } from '../chart/ChartDisplay';
import template from './DMHandoffOrders.html?raw';
import type { OrdersRequest, PatientOrderRecord } from './resources';

/** Which orders a site shows. Several keys are joined by colons; an empty text selects all. */
const orderOptions = {
  displayKeyCatalog: '',
  displayKeyCatalogType: '',
  displayKeyActivityType: '',
  displayKeyClinCat: '',
  displayKeyTherapeuticClass: '',
  orderStatus: '',
  crossEncntr: 'NO',
  sortOrder: 'CATEGORY',
  displayActive: 'ACTIVE',
  displayInactiveHours: 0 as number | string,
};

interface OrdersData extends PageComponentData {
  data_element: { orders: PatientOrderRecord[] };
}

const defaults: ComponentDefaults<DMHandoffOrders> = {
  templates: { k7r_tpl_dm_handoff_orders: template },
  uiBindings: { data_element: ['.k7r-dm-orders-list'] },
  data: { data_element: { orders: [] } },
};

const readOrders = listOf(recordReader<PatientOrderRecord>({ catalog_desc: textOf, order_detail: textOf }));

/** A patient's orders, each with its details on a tap. */
export class DMHandoffOrders extends ChartDisplay<OrdersData> {
  readonly combined_options = readOptions(orderOptions, this._data.comp_def);

  constructor(parent: DAXELMobile, data: PageComponentPlace, options?: ComponentOptions) {
    super('DMHandoffOrders', defaults, parent, data, options);
    this.init();
  }

  protected override async _fetch(): Promise<void> {
    const request = ordersRequest(this.combined_options);
    const reply = await this._load('_fetchOrders', '/pt_data/orders/get', {
      ...this._patient,
      ...request,
    });
    if (reply) this.data.data_element = opaque({ orders: readOrders(reply.orders) });
  }

  protected override _render(): HTMLElement {
    return this.renderTemplate('k7r_tpl_dm_handoff_orders', this._buildDataOptionsTpl());
  }

  _buildDataOptionsTpl() {
    const { comp_def, data_element } = this._data;
    return {
      header_title: comp_def.header_title,
      orders: data_element.orders.map(({ catalog_desc, order_detail }) => ({
        catalog_desc,
        order_detail: this._localDates(order_detail) || '–',
      })),
    };
  }
}

function ordersRequest(options: typeof orderOptions): Omit<OrdersRequest, 'person_id' | 'encntr_id'> {
  const hours = numberOf(options.displayInactiveHours);
  return {
    catalog: options.displayKeyCatalog,
    catalog_type: options.displayKeyCatalogType,
    activity_type: options.displayKeyActivityType,
    clin_cat: options.displayKeyClinCat,
    therapeutic_class: options.displayKeyTherapeuticClass,
    status: options.orderStatus,
    cross_encntr: options.crossEncntr,
    sort_order: options.sortOrder,
    inactive_ind: ({ INACTIVE: 1, BOTH: 2 } as const)[options.displayActive] ?? 0,
    ...(hours > 0 || hours === -1 ? { inactive_hours: hours } : {}),
  };
}
