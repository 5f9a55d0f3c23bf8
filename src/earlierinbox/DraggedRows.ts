import { type DragStep, SwipeRows } from '../ui';

/** A row stays where it is for the first 40 pixels, then follows the finger, and jumps open before its buttons are all in sight. */
export class DraggedRows extends SwipeRows {
  protected override _drag(step: DragStep): boolean {
    const { phase, from, x } = step;
    const row = from.closest<HTMLElement>('.ui-swipe-row');
    if (!row || phase === 'start' || phase === 'cancel') return super._drag(step);
    const side = row.dataset.open ?? (x > 0 ? 'start' : 'end');
    const buttons = row.querySelector<HTMLElement>(
      `:scope > .ui-swipe-buttons:${side === 'start' ? 'first' : 'last'}-child`,
    );
    const width = (side === 'start' ? 1 : -1) * (buttons?.offsetWidth ?? 0);
    const rest = row.dataset.open ? width : 0;
    const at = placeOf(rest + x, width);
    const isOpen = width < 0 ? at <= width / 2 : at > width / 2;
    return super._drag({ ...step, x: (phase === 'move' ? at : isOpen ? width : 0) - rest });
  }
}

/** An open row ends its way back at rest, however far the finger goes on. */
function placeOf(at: number, width: number): number {
  if (at * Math.sign(width) <= 40) return 0;
  return Math.abs(at) > Math.abs(0.6 * width) ? width : at;
}
