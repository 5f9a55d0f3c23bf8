// For tests: what a chart's page gives a component, for the first patient of the simulated hospital's Blue team.
import type { PageComponentPlace } from '../chart/PageComponent';
import type { DaxelOptions } from '../chart/resources';

export function samplePlace(
  header_title: string,
  daxel_options: DaxelOptions = {},
  comp_options: object | '' = '',
): PageComponentPlace {
  return {
    person_id: 5101,
    encntr_id: 6101,
    service_cd: 21,
    team_id: 31,
    sub_team_id: '',
    page_id: 731,
    comp_def: {
      comp_class: '',
      header_title,
      comp_options: comp_options && JSON.stringify(comp_options),
      daxel_options,
      banner_ind: 0,
      related_elements: [],
    },
  };
}
