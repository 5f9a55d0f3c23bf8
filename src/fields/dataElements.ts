import { type Asker, tryAsk } from '../app/requests/ask';
import { numberOf, recordOf, recordReader, recordsOf, textOf } from '../app/requests/reading';
import type { OfUser } from '../app/session/sessionResources';
import { type ChartPlace, chartOf } from '../chart/PageComponent';

// What clinicians write about a patient is kept in data elements, one for each field of a site's layout.

/** A row of an element: an event, an entry of a history, a line of a checklist. */
export interface InputValue {
  /** In the stored form: see storedText.ts. */
  value: string;
  /** "MM-DD-YYYY", or empty */
  eventdate: string;
  eventtime: string;
  /** Its number in the stored list; 0 for what isn't stored yet. */
  sequence: number;
  /** Who wrote it last. */
  provider_name: string;
  value_checked_ind: number;
  option_class: string;
  option_type: string;
  option_config: string;
}

export interface InputElement {
  /** The single value, or a whole text, in the stored form. */
  value: string;
  values: InputValue[];
  /** "MM/DD/YYYY HH:mm:ss", or empty when it was never written */
  updt_dt_tm: string;
  /** Where it was written last. */
  encntr_id: number;
  element_type: string;
  element_type_id: number;
  storage_level: string;
  data_meaning: string;
  data_patient_id: number;
}

interface InputElementQuery {
  element_type_id: number | string;
  service_cd: number;
  team_id: number | '';
  primary_ind: 0;
  all_ind?: 0;
}

interface InputReply {
  /** When the current stay began: "MM/DD/YY HH:mm:ss" */
  encntr_reg_dt_tm: string;
  elements: InputElement[];
}

/** A row as it is written. Without an action the rows replace those that were stored. */
export interface InputValueUpdate {
  value_checked_ind?: number;
  value: string | number;
  eventdate: string;
  eventtime: string;
  sequence: number;
  action: '' | 'ADD' | 'UPDATE' | 'DELETE';
}

export interface InputElementUpdate {
  object_index: number;
  element_type_id: number;
  element_type: string;
  storage_level: string;
  data_meaning: string;
  data_patient_id: number;
  values: InputValueUpdate | InputValueUpdate[];
}

declare module '../app/requests/Resources' {
  interface Resources {
    '/pt_data/input/get': {
      request: OfUser & { person_id: number; encntr_id: number; elements: InputElementQuery[] };
      reply: InputReply;
    };
    '/pt_data/input/update': {
      request: OfUser & {
        person_id: number;
        encntr_id: number;
        service_cd: number;
        team_id: number;
        elements: InputElementUpdate[];
      };
      reply: Record<string, never>;
    };
  }
}

const readValue = recordReader<InputValue>({
  value: textOf,
  eventdate: textOf,
  eventtime: textOf,
  sequence: numberOf,
  provider_name: textOf,
  value_checked_ind: numberOf,
  option_class: textOf,
  option_type: textOf,
  option_config: textOf,
});

const readElement = recordReader<InputElement>({
  value: textOf,
  values: values => recordsOf(values).map(readValue),
  updt_dt_tm: textOf,
  encntr_id: numberOf,
  element_type: textOf,
  element_type_id: numberOf,
  storage_level: textOf,
  data_meaning: textOf,
  data_patient_id: numberOf,
});

/** One that was never written. */
export const blankElement = readElement({});

/** A single value as it is written. */
export function singleValue(value: string): InputValueUpdate {
  return { value, eventdate: '', eventtime: '', sequence: 0, action: '' };
}

/** What else the first query says, beside what concerns the load. */
interface LoadOptions extends Partial<Pick<InputElementQuery, 'team_id' | 'all_ind'>> {
  /** The member that has the content. */
  holding?: 'value' | 'values';
  action?: string;
}

/** One that was never written may lack its rows. From any other, what is stored would be written over unseen. */
function lacks(element: Record<string, unknown>, holding: 'value' | 'values'): boolean {
  const isMissing = (element[holding] ?? null) === null;
  return isMissing && (holding === 'value' || textOf(element.updt_dt_tm) !== '');
}

/** Asks for the elements of these types, in their order. Nothing: the load has failed, and was reported. */
export async function loadElements(
  component: Asker,
  method: string,
  place: ChartPlace,
  types: readonly (number | string)[],
  { holding, action, ...query }: LoadOptions = {},
): Promise<InputReply | undefined> {
  const { person_id, encntr_id, service_cd, team_id } = chartOf(place);
  const elements = types.map((element_type_id, index) => ({
    element_type_id,
    service_cd,
    team_id,
    primary_ind: 0 as const,
    ...(index === 0 && query),
  }));
  const request = { person_id, encntr_id, elements };
  const reply = await tryAsk(component, method, '/pt_data/input/get', request, { action });
  if (!reply) return undefined;
  const found = recordsOf(recordOf(reply).elements);
  if (holding && found.some(element => lacks(element, holding))) {
    const context = { component: component.className, method, resource: '/pt_data/input/get', action };
    component.parent.reportFailure('The answer lacks the content of an element', context);
    return undefined;
  }
  return {
    encntr_reg_dt_tm: textOf(recordOf(reply).encntr_reg_dt_tm),
    elements: found.map(readElement),
  };
}

/** Whether the server has stored them. */
export async function storeElements(
  component: Asker,
  place: ChartPlace,
  elements: InputElementUpdate[],
): Promise<boolean> {
  const request = { ...chartOf(place), elements };
  const options = { isWrite: true };
  const reply = await tryAsk(component, 'save', '/pt_data/input/update', request, options);
  return reply !== undefined;
}
