import type { DAXELMobile } from '../app/DAXELMobile';
import { isOnScreen } from '../app/pages/pageCopies';
import { tellUndone } from '../app/requests/store';
import { markup } from '../ui';
import type { Named, Outcome } from './folderActions';
import './itemsPopup.css';

const faces = {
  refused: { icon: 'forbidden', kind: 'ui-bad', word: 'Not done' },
  unknown: { icon: 'warning', kind: 'ui-warn', word: 'Not known' },
  done: { icon: 'check', kind: 'ui-good', word: 'Done' },
};
const notKnown = 'No answer says whether it was done.';
const onlyFound = 'No answer says so. Somebody else may have done it.';
const order = ['refused', 'unknown', 'done'];

/** Tells what has become of each item, first of those that are not done. Who has left the page reads only these. */
export function tellBatchResult(
  app: DAXELMobile,
  action: string,
  outcomes: readonly Outcome<Named & { id: number }>[],
  page: HTMLElement | null | undefined,
): void {
  const undone = outcomes.filter(({ outcome }) => outcome !== 'done');
  if (!isOnScreen(page)) {
    if (undone.length > 0) tellUndone(app, `${action}: this was not done.`, undone, true, true);
    return;
  }
  const sorted = outcomes.toSorted((a, b) => order.indexOf(a.outcome) - order.indexOf(b.outcome));
  const popup = markup`
    <div class="k7r-dm-items-popup" data-over>
      <h3>${action}, ${outcomes.length - undone.length} of ${outcomes.length} done:</h3>
      <ul>
        ${sorted.map(({ item, outcome, words, isFound }) => {
          const { icon, kind, word } = faces[outcome];
          const reasons = {
            refused: words,
            unknown: `${words || notKnown} Another try does nothing twice.`,
            done: isFound && onlyFound,
          };
          return markup`
            <li>
              <span class="ui-state ${kind}"><ui-icon name="${icon}"></ui-icon>${word}</span>
              <b>${item.patient_name}</b> ${item.subject} <small class="ui-soft">ID: ${item.id}</small>
              ${reasons[outcome] && markup`<p>${reasons[outcome]}</p>`}
            </li>`;
        })}
      </ul>
      <div class="ui-buttons"><button type="button" class="ui-button ui-primary" data-close>Close</button></div>
    </div>`.toElement();
  app.showPopup(popup, true);
}
