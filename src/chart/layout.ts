import type { ReplyOf, RequestOf } from '../app/requests/Resources';
import { listOf, numberOf, recordOf, recordReader, textOf } from '../app/requests/reading';
import type { RowIdentity } from '../records/records';
import type { ComponentDefinition, DaxelOptions, PageLayout } from './resources';

// What a site shows in a patient's chart: entries in their order, of which headers begin sections.

const readChoices = listOf(recordReader({ option_name: textOf }));

function readSettings(value: unknown): DaxelOptions {
  const settings = recordOf(value);
  const { element_type_id } = settings;
  return {
    ...settings,
    element_type: textOf(settings.element_type),
    element_type_id: typeof element_type_id === 'string' ? element_type_id : numberOf(element_type_id),
    element_label: textOf(settings.element_label),
    element_options: textOf(settings.element_options),
    opt_list: readChoices(settings.opt_list),
    storage_level: textOf(settings.storage_level),
    element_meaning: textOf(settings.element_meaning),
  };
}

export const readLayout: (reply: ReplyOf<'/data_page/config/get'>) => PageLayout = recordReader<PageLayout>({
  page_id: numberOf,
  compdef: listOf(
    recordReader<ComponentDefinition>({
      comp_class: textOf,
      header_title: textOf,
      comp_options: textOf,
      daxel_options: readSettings,
      banner_ind: numberOf,
      related_elements: value => (Array.isArray(value) ? value : []),
    }),
  ),
  mobile_no_datapage_error_ind: numberOf,
  mobile_no_quickview_error_ind: numberOf,
});

export interface LayoutWish extends RowIdentity {
  page_id: number;
  encntr_class?: string | null;
  mobile_page_id?: number | null;
}

/** Inpatients have the layout of their team; for all others the site may choose by the kind of visit. */
export function layoutRequest({
  encntr_class,
  mobile_page_id,
  ...wish
}: LayoutWish): RequestOf<'/data_page/config/get'> {
  const { service_cd, team_id, person_id, page_id, encntr_id } = wish;
  const request = {
    service_cd,
    team_id: team_id || 0,
    person_id,
    page_id,
    mobile_ind: 1 as const,
    encntr_id,
  };
  if (encntr_class !== 'INPATIENT') return { ...request, mobile_content_flexing_ind: 1 };
  const isOfTeam = Number(team_id) > 0 && Number(mobile_page_id) > 0;
  return isOfTeam ? { ...request, mobile_content_flexing_ind: 0 } : request;
}

/** Why there is no chart to show. */
export function missingLayoutReason(layout: PageLayout): string {
  if (layout.mobile_no_datapage_error_ind === 1)
    return "The chart can't be opened since there is no data page configured.";
  if (layout.mobile_no_quickview_error_ind === 1)
    return "The Quickview is not configured and it can't be displayed.";
  return "The chart can't be opened.";
}

export function isHeader({ daxel_options }: ComponentDefinition): boolean {
  return daxel_options.element_type === 'HEADER';
}

export function isQuickView(entry: ComponentDefinition): boolean {
  return !isHeader(entry) && entry.comp_class === 'k7r.daxel.QuickView';
}

/** Names one component in place of a section: "component:Allergies". */
const single = 'component:';

/** The named component, or the section with its header. */
function entriesOf(entries: readonly ComponentDefinition[], choice: string): ComponentDefinition[] {
  if (choice.startsWith(single)) {
    const title = choice.slice(single.length).toLowerCase();
    const named = entries.find(entry => !isHeader(entry) && entry.header_title.toLowerCase() === title);
    return named ? [named] : [];
  }
  let isChosen = false; // what stands before the first header is in no section: only links of the quick view lead there
  return entries.filter(entry => {
    if (isHeader(entry)) isChosen = [entry.header_title, entry.daxel_options.element_label].includes(choice);
    return isChosen;
  });
}

export function isOffered(entries: readonly ComponentDefinition[], choice: string): boolean {
  return entriesOf(entries, choice).length > 0;
}

/**
 * What the page shows: a section, one component by its title, or without a choice the quick view. A layout that has
 * none is shown whole.
 */
export function entriesToShow(
  entries: readonly ComponentDefinition[],
  choice: string,
): ComponentDefinition[] {
  const chosen = choice ? entriesOf(entries, choice) : [];
  if (chosen.length > 0) return chosen;
  const quickView = entries.find(isQuickView);
  return quickView ? [quickView] : [...entries];
}
