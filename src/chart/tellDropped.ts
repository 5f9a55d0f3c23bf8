import type { DAXELMobile } from '../app/DAXELMobile';
import { markup } from '../ui';

/** Going back asks nothing: who has left `what` before it was saved reads whose it was. At a lock nobody is there to read it. */
export function tellDropped(app: DAXELMobile, whose = '', what = 'this chart', untilRead = false): void {
  if (app.session.ended) return;
  app.showNotification(
    markup`${whose && markup`<p><b>${whose}</b></p>`}<p>You left ${what} before it was saved. Your last changes are lost.</p>`,
    { type: 'warn', untilRead },
  );
}
