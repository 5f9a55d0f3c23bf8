import type { DAXELMobile } from '../app/DAXELMobile';
import { tryAsk } from '../app/requests/ask';
import { numberOf, textOf } from '../app/requests/reading';
import { markup } from '../ui';

/** The encounters whose charts have edits. They outlive a lock of the app, and its end by the phone. */
function storedFor({ userId }: DAXELMobile) {
  const key = `k7r_dm_unsaved_charts_${userId}`;
  return {
    read: () => (localStorage.getItem(key) ?? '').split(',').map(numberOf).filter(Boolean),
    write(ids: readonly number[]): void {
      if (ids.length > 0) localStorage.setItem(key, ids.join());
      else localStorage.removeItem(key);
    },
  };
}

export function noteEdits(app: DAXELMobile, encntrId: number, hasEdits: boolean): void {
  const stored = storedFor(app);
  const others = stored.read().filter(id => id !== encntrId);
  stored.write(hasEdits ? [...others, encntrId] : others);
}

/** After a sign-in: whose charts had edits that were not saved when the user's time in the app ended. */
export async function tellLostEdits(app: DAXELMobile): Promise<void> {
  const stored = storedFor(app);
  const ids = stored.read();
  if (ids.length === 0) return;
  const asker = { parent: app, className: 'DMHandoffNew', signal: app.session.signal };
  const names = await Promise.all(
    ids.map(async encntr_id => {
      const info = await tryAsk(asker, 'tellLostEdits', '/encounter/info/get', { encntr_id });
      return textOf(info?.full_name) || 'Unknown patient';
    }),
  );
  stored.write([]);
  app.showPopup(
    markup`
      <h2>Not saved</h2>
      <p>The app was locked or closed before these charts were saved. Your last changes are lost:</p>
      ${names.map(name => markup`<p><b>${name}</b></p>`)}`,
    true,
  );
}
