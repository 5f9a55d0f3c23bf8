import type { Asker } from '../app/requests/ask';
import { mayBeDone } from '../app/requests/journal';
import { numberOf } from '../app/requests/reading';
import { store } from '../app/requests/store';
import type { ReminderAction } from './records';
import { maybeAdded, named } from './texts';

const kinds = {
  ADD_DIAGNOSIS: { what: 'diagnosis', resource: '/pt_data/diagnosis/add', marker: 'NOMENCLATURE_ID' },
  ADD_PROBLEM: { what: 'problem', resource: '/pt_data/problem/add', marker: 'NOMENCLATURE_ID' },
  ADD_ORDER: { what: 'order', resource: '/pt_data/order/add', marker: 'SYNONYM_ID' },
} as const;

/** What an alert proposes to add to the patient's record. */
type Proposal = (typeof kinds)[keyof typeof kinds] & {
  /** 0: the alert does not say which. */
  code: number;
};

interface Patient {
  person_id: number;
  encntr_id: number;
  patient_name: string;
}

/** An action's details come in pairs: a marker, then its value as a decimal text. */
export function proposalOf(action: ReminderAction): Proposal | undefined {
  const kind = Object.entries(kinds).find(([type]) => type === action.action_type)?.[1];
  if (!kind) return undefined;
  const details = [1, 2, 3, 4, 5].map(place => Reflect.get(action, `action_detail_${place}`));
  const place = details.indexOf(kind.marker);
  return { ...kind, code: place < 0 ? 0 : Math.trunc(numberOf(details[place + 1])) };
}

const idOf = ({ encntr_id }: Patient, { code }: Proposal) => `${encntr_id} ${code}`;

/** No answer has come: it must not be added once more. */
export function mayBeAdded(patient: Patient, proposal: Proposal): boolean {
  return mayBeDone(proposal.resource, idOf(patient, proposal));
}

/** Adds it, and tells the user what has become of it. True when the server has decided. */
export async function add(asker: Asker, patient: Patient, proposal: Proposal): Promise<boolean> {
  const { what, resource, code } = proposal;
  const { person_id, encntr_id, patient_name } = patient;
  const items = [{ id: idOf(patient, proposal), name: patient_name }];
  const place = { person_id, encntr_id, comment: '' } as const;
  const hasId = ({ diagnosis_id }: { diagnosis_id?: number }) => numberOf(diagnosis_id) > 0;
  const stored =
    what === 'order'
      ? await store(asker, '_add', resource, { ...place, synonym_id: code }, { items })
      : await store(asker, '_add', resource, { ...place, nomenclature_id: code }, { items, isDone: hasId });
  const [{ outcome, words } = { outcome: 'unknown', words: '' }] = stored.items;
  const isDecided = outcome === 'done' || Object.keys(stored.reply ?? {}).length > 0;
  const tell = (text: string, options: object) =>
    asker.parent.showNotification(named(patient_name, text), options);
  if (outcome === 'done') tell(`Successfully added ${what}.`, { type: 'success' });
  else
    tell(outcome === 'unknown' ? maybeAdded(what) : `${refusal(what, isDecided)} ${words}`, {
      type: isDecided ? 'warning' : 'error',
      timeout: 8000,
      untilRead: asker.signal?.aborted,
    });
  return isDecided;
}

function refusal(what: Proposal['what'], isDecided: boolean): string {
  const name = what.charAt(0).toUpperCase() + what.slice(1);
  return isDecided ? `${name} couldn't be added.` : `Failed to add ${what}.`;
}
