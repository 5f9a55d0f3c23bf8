import type { OfUser } from '../app/session/sessionResources';

/** Settings of a component. What a class reads besides these is its own. */
export interface DaxelOptions {
  /** "HEADER" begins a section; an input component's class follows from it. */
  element_type?: string;
  element_type_id?: number | string;
  element_label?: string;
  /** "format=rich,rows=4": see `_getOption` */
  element_options?: string;
  opt_list?: { option_name: string }[];
  storage_level?: string;
  element_meaning?: string;
  [option: string]: unknown;
}

/** One component of a patient's page, as the site has configured it. */
export interface ComponentDefinition {
  /** "k7r.daxel." and the component's name */
  comp_class: string;
  header_title: string;
  /** JSON, or empty */
  comp_options: string;
  daxel_options: DaxelOptions;
  banner_ind: number;
  related_elements: unknown[];
}

export interface PageLayout {
  /** 0: there is no layout to show. */
  page_id: number;
  compdef: ComponentDefinition[];
  mobile_no_datapage_error_ind: number;
  mobile_no_quickview_error_ind: number;
}

declare module '../app/requests/Resources' {
  interface Resources {
    '/data_page/config/get': {
      request: OfUser & {
        service_cd: number;
        team_id: number;
        person_id: number;
        page_id: number;
        mobile_ind: 1;
        encntr_id: number;
        mobile_content_flexing_ind?: 0 | 1;
      };
      reply: PageLayout;
    };
  }
}
