import { type AnyComponent, watch } from '../framework';
import type { DMHandoffBanner, HandoffBannerData } from '../handoff/DMHandoffBanner';
import { screenClass } from '../start';

interface Patient {
  person_id: number;
  encntr_id: number;
  encntr_class?: string | null;
  /** Shows until the health record has answered, and when it does not. */
  person_name: string;
}

/** Puts the patient's banner at the tag `handoff-banner` of a page or popup. A tap on the name opens the chart. */
export function showPatient(
  page: AnyComponent,
  patient: Patient,
  options: Partial<HandoffBannerData> = {},
): DMHandoffBanner {
  const { parent } = page;
  const { person_id, encntr_id, encntr_class, person_name } = patient;
  const Banner = screenClass('DMHandoffBanner');
  const banner = new Banner(parent, {
    person_id,
    encntr_id,
    listed_name: person_name,
    open_handoff_page: encntr_id > 0,
    is_member_team: true, // what waits for the user is theirs, whoever is on the patient's team
    ...options,
  });
  page.registerChild(banner, 'handoff-banner');
  if (!encntr_id) return banner;
  const OpenHandoffUtility = screenClass('DMOpenHandoffUtility');
  const chart = new OpenHandoffUtility(parent, { person_id, encntr_id, encntr_class });
  page.registerChild(chart, 'open-handoff-utility');
  watch(
    banner.data,
    changes => {
      if (changes.some(({ path }) => path === 'open_handoff_page')) void chart.openHandoffPage();
    },
    page,
  );
  return banner;
}
