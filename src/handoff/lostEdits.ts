import type { DAXELMobile } from '../app/DAXELMobile';
import { phoneStorage, secretOwner } from '../app/phoneStorage';
import { tryAsk } from '../app/requests/ask';
import { numberOf, textOf } from '../app/requests/reading';
import { markup } from '../ui';

const key = () => `k7r_dm_unsaved_charts_${secretOwner()}` as const;

/** The encounters whose charts have edits of this user. They outlive a lock of the app, and its end by the phone. */
function readIds(): number[] {
  return (phoneStorage.getItem(key()) ?? '').split(',').map(numberOf).filter(Boolean);
}

export function noteEdits(encntrId: number, hasEdits: boolean): void {
  const ids = readIds().filter(id => id !== encntrId);
  if (hasEdits) ids.push(encntrId);
  if (ids.length > 0) phoneStorage.setItem(key(), ids.join());
  else phoneStorage.removeItem(key());
}

/** After a sign-in: whose charts had edits that were not saved when the user's time in the app ended. */
export async function tellLostEdits(app: DAXELMobile): Promise<void> {
  const ids = readIds();
  if (ids.length === 0) return;
  const asker = { parent: app, className: 'DMHandoffNew', signal: app.session.signal };
  const names = await Promise.all(
    ids.map(async encntr_id => {
      const info = await tryAsk(asker, 'tellLostEdits', '/encounter/info/get', { encntr_id });
      return textOf(info?.full_name) || 'Unknown patient';
    }),
  );
  phoneStorage.removeItem(key());
  app.showPopup(
    markup`
      <h2>Not saved</h2>
      <p>The app was locked or closed before these charts were saved. Your last changes are lost:</p>
      ${names.map(name => markup`<p><b>${name}</b></p>`)}`,
    true,
  );
}
