import type { OfUser } from '../app/session/sessionResources';

/** One charted result. */
export interface QuickViewResultEntry {
  /** May differ within one element: one for each insulin, say. */
  label: string;
  /** A number as text, also behind "<" or ">", or words. */
  value?: string;
  /** "MM/DD/YYYY HH:mm:ss" */
  date: string;
  /** "MM/DD" */
  short_date: string;
  /** "MM/DD HH:mm" */
  short_date_time: string;
  units: string;
}

/** The clinical event behind the result at the same position. */
export interface QuickViewResultRef {
  event_id: number;
  /** The kind of result, on which an alert subscription is made. */
  event_cd: number;
}

export interface QuickViewShiftVolume {
  start_dt_tm: string;
  end_dt_tm: string;
  /** "MM/DD/YYYY HH:mm:ss" */
  start_date: string;
  end_date: string;
  volume: number;
}

export interface QuickViewIOEntry {
  /** "Intake" or "Output" */
  type: string;
  category: string;
  event: string;
  /** The shift under way first. */
  shift_io: QuickViewShiftVolume[];
}

/** A row of named texts; a medication's first one is its name. */
type QuickViewRow = Record<string, string | number>;

/** One of what is set counts: 1 or "1". */
interface QuickViewMedStatus {
  discontinued_ind?: number | string;
  stopped_ind?: number | string;
  suspended_ind?: number | string;
}

/** What a report finds under a name. */
interface QuickViewEntry {
  name?: string;
  value?: string | number;
  item?: QuickViewRow[];
  /** For a medication, the state of the row at the same position. */
  med?: QuickViewMedStatus[];
}

/** One clinical data element, which a widget finds by its `element_name`. */
export interface QuickViewElement extends QuickViewEntry {
  element_name: string;
  units?: string;
  /** The newest first. */
  list?: QuickViewResultEntry[];
  result?: QuickViewResultRef[];
  io?: QuickViewIOEntry[];
}

/** Every list in it holds entries for the report. */
export interface QuickViewReply {
  element?: QuickViewElement[];
  [list: string]: unknown;
}

declare module '../app/requests/Resources' {
  interface Resources {
    '/pt_data/quick_view/get': {
      request: OfUser & {
        person_id: number;
        encntr_id: number;
        /** 0, like both teams, for a chart without a team. */
        service_cd: number;
        team_id: number;
        sub_team_id: number;
        specialty_class?: string;
        specialty_type?: string;
      };
      reply: QuickViewReply;
    };
  }
}
