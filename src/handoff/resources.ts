import type { OfUser } from '../app/sessionResources';

/** One component of a patient's page, as the site has configured it. */
export interface ComponentDefinition {
  /** "k7r.daxel." and the component's name */
  comp_class: string;
  header_title: string;
  /** JSON, or empty */
  comp_options: string;
  daxel_options: Record<string, unknown>;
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

declare module '../app/Resources' {
  interface Resources {
    '/data_page/config/get': {
      request: OfUser & {
        service_cd: number;
        team_id: number | '';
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
