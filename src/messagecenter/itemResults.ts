import {
  type ClinicalEvent,
  type ClinicalEventResult,
  normalcyOf,
  readClinicalEvents,
} from '../results/clinicalEvents';
import { plainText } from './noteText';

export interface ItemResult {
  event: ClinicalEvent;
  result: ClinicalEventResult;
  event_id: number;
  /** "Potassium" */
  name: string;
  /** "Potassium 6.1 mmol/L": several may have one name. */
  subject: string;
}

/** What an answer tells of an item's results: it may lack some, and hold others of the same kind. */
export function itemResults(events: unknown, wanted: readonly { event_id: number }[]): ItemResult[] {
  const ids = new Set(wanted.map(({ event_id }) => event_id));
  return readClinicalEvents(events).flatMap(event =>
    event.results
      .filter(({ event_id }) => ids.has(event_id))
      .map(result => {
        const { event_id, event_disp: name = event.event, result_val, result_units_display: units } = result;
        const subject = [name, plainText(result_val), units].filter(Boolean).join(' ');
        return { event, result, event_id, name, subject };
      }),
  );
}

/** For a question in words alone: "Potassium 6.1 mmol/L (critical)". */
export function withWarning({ event, result, subject }: ItemResult): string {
  const normalcy = normalcyOf(result, event);
  return ['', 'normal'].includes(normalcy) ? subject : `${subject} (${normalcy})`;
}
