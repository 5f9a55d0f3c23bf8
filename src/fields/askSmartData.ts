import { tryAsk } from '../app/requests/ask';
import { type ChartPlace, chartOf } from '../chart/PageComponent';
import type { AnyComponent } from '../framework';
import type { InputValue } from './dataElements';

const method = '_fetchSmartContent';

/** What is known of an option of a checklist. Nothing: the request has failed, or the option has no such data. */
export async function askSmartData(
  component: AnyComponent,
  place: ChartPlace,
  { option_class, option_type, option_config }: InputValue,
): Promise<object | undefined> {
  const { person_id, encntr_id, service_cd } = chartOf(place);
  const patient = { person_id, encntr_id };
  switch (option_class) {
    case 'QM':
      return tryAsk(component, method, '/pt_data/quality_measures/get', {
        ...patient,
        service_cd,
        quality_measure: option_type,
      });
    case 'MED':
      return tryAsk(component, method, '/pt_data/med_list/get', {
        ...patient,
        service_cd,
        team_id: place.team_id,
        therapeutic_class: option_config,
      });
    case 'ORDER':
      return tryAsk(component, method, '/pt_data/orders/get', {
        ...patient,
        catalog: '',
        catalog_type: '',
        activity_type: 'DIETTYPE:NPODIETS:TUBEFEEDING',
        clin_cat: '',
        therapeutic_class: '',
        status: '',
        cross_encntr: 'NO',
        sort_order: 'ALPHA',
        inactive_ind: 0,
        ...orderFilter(option_type, option_config),
      });
    case 'RESULT':
      return tryAsk(component, method, '/pt_data/clinical_event/get', {
        ...patient,
        encntr_only: 0,
        event_type_list: 'EVENTSET',
        event_set_list: option_config,
        special_flowsheet: '',
        show_empty: 'NO',
        translate_blob: 'NO',
        pull_maternal_data: 'NO',
        date_start: '',
        date_end: '',
        look_back_type: 'LOS',
        look_back: '',
        filter_fishbone_only: 'NO',
        filter_daxel_rpt_ce: '',
        filter_event_set_list: '',
        filter_event_type_list: 'EVENTSET',
        sort: 'SEQ',
        group_ind: 0,
      });
    default:
      return undefined;
  }
}

export function hasSmartData({ option_class }: InputValue): boolean {
  return ['QM', 'MED', 'ORDER', 'RESULT'].includes(option_class);
}

function orderFilter(type: string, value: string) {
  switch (type.toUpperCase()) {
    case 'CATALOG':
      return { catalog: value };
    case 'CATALOG_TYPE':
      return { catalog_type: value };
    case 'ACTIVITY_TYPE':
      return { activity_type: value };
    case 'CLIN_CAT':
      return { clin_cat: value };
    default:
      return {};
  }
}
