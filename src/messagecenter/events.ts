import type { Notice } from '../app/MediatorEvents';

declare module '../app/MediatorEvents' {
  interface MediatorEvents {
    RejectedOrCosignedOrder: Notice<[order_id: number]>;
    MessageCenterItemDeleted: Notice<[task_id: number, isGone?: boolean]>;
    /** A message has been answered. */
    MessageCenterItemUpdated: Notice;
  }
}
