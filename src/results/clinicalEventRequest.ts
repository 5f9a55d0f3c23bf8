import type { ClinicalEventRequest, OfPatient } from './resources';

interface RequestOptions {
  eventSet: string;
  specialFlowsheet: string;
  showEmpty: string;
  translateBlob: string;
  dateStart: string;
  dateEnd: string;
  lookBackType: string;
  lookBackValue: number | string;
  encntrSpecific: string;
  filterDAXELFishbone: string;
  filterDAXELRptCE: string;
  filterEventSet: string;
  sortOrder: string;
}

export function clinicalEventRequest(
  { person_id, encntr_id }: OfPatient,
  options: RequestOptions,
): ClinicalEventRequest {
  return {
    person_id,
    encntr_id,
    encntr_only: options.encntrSpecific === 'YES' ? 1 : 0,
    event_type_list: 'EVENTSET',
    event_set_list: options.eventSet,
    special_flowsheet: options.specialFlowsheet,
    show_empty: options.showEmpty,
    translate_blob: options.translateBlob,
    date_start: options.dateStart.toUpperCase(),
    date_end: options.dateEnd.toUpperCase(),
    look_back_type: options.lookBackType,
    look_back: options.lookBackValue,
    filter_fishbone_only: options.filterDAXELFishbone,
    filter_daxel_rpt_ce: options.filterDAXELRptCE,
    filter_event_set_list: options.filterEventSet,
    filter_event_type_list: 'EVENTSET',
    sort: options.sortOrder,
  };
}
