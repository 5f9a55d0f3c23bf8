import type { ComponentDefinition } from '../../src/handoff/resources';
import type { Handlers } from './handlers';

const component = (name: string, header_title: string, daxel_options = {}): ComponentDefinition => ({
  comp_class: `k7r.daxel.${name}`,
  header_title,
  comp_options: '{}',
  daxel_options,
  banner_ind: 0,
  related_elements: [],
});

const layout = [
  component('Header', 'Plan', { element_type: 'HEADER', element_label: 'Plan' }),
  component('AcuityComponent', 'Acuity'),
  component('DischPlanComponent', 'Discharge Plan', { element_type_id: 312 }),
];

export const handoffHandlers = {
  '/data_page/config/get': ({ page_id }) => ({
    page_id,
    compdef: page_id > 0 ? layout : [],
    mobile_no_datapage_error_ind: page_id > 0 ? 0 : 1,
    mobile_no_quickview_error_ind: 0,
  }),
} satisfies Partial<Handlers>;
