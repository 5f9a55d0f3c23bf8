import { onReturn } from '../app/device/foreground';
import type { AnyComponent } from '../framework';

/** For what says "today" or "tomorrow". A phone may sleep past midnight, and its timers with it. */
export function onNewDay(component: AnyComponent, draw: () => void): void {
  const dayOf = () => new Date().toDateString();
  let day = dayOf();
  const follow = () => {
    if (day === dayOf()) return;
    day = dayOf();
    draw();
  };
  component.own(component.parent.session.every(60_000, follow));
  component.own(onReturn(follow));
}
