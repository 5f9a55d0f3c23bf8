import type { DAXELMobile } from '../app/DAXELMobile';
import { tellUndone, type Verdict } from '../app/requests/store';
import { markup } from '../ui';
import type { Named, Outcome } from './named';
import './itemsPopup.css';

const faces = {
  refused: { icon: 'forbidden', kind: 'ui-bad', word: 'Not done' },
  unknown: { icon: 'warning', kind: 'ui-warn', word: 'Not known' },
  done: { icon: 'check', kind: 'ui-good', word: 'Done' },
  gone: { icon: 'warning', kind: 'ui-warn', word: 'No longer waits for you' },
};
const notKnown = 'No answer says whether it was done.';
const onlyFound = 'No answer says so. Somebody else may have done it.';
type Face = keyof typeof faces;
const order: Face[] = ['refused', 'unknown', 'gone', 'done'];

/** "gone": a look has found that it no longer waits, for which there may be another reason. */
const faceOf = ({ outcome, isFound, words }: Verdict): Face => (isFound && words ? 'gone' : outcome);

/** Tells what has become of each item, first of those that are not done. Who has gone on is not interrupted, and reads only these. */
export function tellBatchResult(
  app: DAXELMobile,
  action: string,
  outcomes: readonly Outcome<Named & { id: number }>[],
  hasWaited: boolean,
): void {
  const told = outcomes
    .map(it => ({ ...it, face: faceOf(it), reason: reasonOf(it) }))
    .toSorted((a, b) => order.indexOf(a.face) - order.indexOf(b.face));
  const undone = told.filter(({ face }) => face !== 'done');
  if (!hasWaited) {
    const items = undone.map(({ name, outcome, face, reason }) => ({
      name,
      outcome: outcome === 'unknown' ? outcome : ('refused' as const),
      words: `${faces[face].word}. ${reason}`,
    }));
    if (items.length > 0) tellUndone(app, `${action}:`, items, true, true);
    return;
  }
  const popup = markup`
    <div class="k7r-dm-items-popup" data-over>
      <h3>${action}, ${outcomes.length - undone.length} of ${outcomes.length} done:</h3>
      <ul>
        ${told.map(({ item, face, reason }) => {
          const { icon, kind, word } = faces[face];
          return markup`
            <li>
              <span class="ui-state ${kind}"><ui-icon name="${icon}"></ui-icon>${word}</span>
              <b>${item.patient_name}</b> ${item.subject} <small class="ui-soft">ID: ${item.id}</small>
              ${reason && markup`<p>${reason}</p>`}
            </li>`;
        })}
      </ul>
      <div class="ui-buttons"><button type="button" class="ui-button ui-primary" data-close>Close</button></div>
    </div>`.toElement();
  app.showPopup(popup, true);
}

function reasonOf({ outcome, words, isFound }: Verdict): string {
  if (outcome === 'unknown') return `${words || notKnown} You can safely try again.`;
  if (outcome === 'refused') return words;
  return isFound ? words || onlyFound : '';
}
