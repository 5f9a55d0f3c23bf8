// What is done with items of the folders: co-signed, refused, opened, deleted. Rows, pages and the actions for many all
// do it here, so that none does twice what another has left open.
import dayjs from 'dayjs';
import type { Asker } from '../app/requests/ask';
import type { StoringResource } from '../app/requests/storedThings';
import { describeOrder } from './describeOrder';
import { type Deed, FolderWork, type IdName } from './FolderWork';
import { labelOf, type Named, type Outcome } from './named';
import type { MessageCenterItem } from './records';
import type { TaskStatus } from './resources';

export type Order = Named & Pick<MessageCenterItem, 'order_id' | 'order_notification_id'>;
export type Task = Named & Pick<MessageCenterItem, 'notification_uid'>;
export type Results = Task & Pick<MessageCenterItem, 'events'>;
type DocumentTask = Named & Pick<MessageCenterItem, 'event_id'>;

export function coSign<T extends Order>(asker: Asker, orders: readonly T[]): Promise<Outcome<T>[]> {
  return carryOut(asker, orders, {
    method: '_coSignOrder',
    folder: 'ORDERS',
    idName: 'order_id',
    resource: '/message_center/order/cosign',
    request: items => ({ action: 'COSIGN', list: items.map(({ order_id }) => ({ order_id })) }),
    listedAs: 'order_id',
    describe: describeOrder,
    past: 'co-signed',
  });
}

export function refuse<T extends Order>(
  asker: Asker,
  orders: readonly T[],
  reason: { reason_cd: number; comment: string },
): Promise<Outcome<T>[]> {
  return carryOut(asker, orders, {
    method: '_rejectOrder',
    folder: 'ORDERS',
    idName: 'order_id',
    resource: '/message_center/order/refuse',
    request: items => ({
      list: items.map(({ order_id, order_notification_id }) => ({
        order_id,
        order_notification_id,
        ...reason,
      })),
    }),
    listedAs: 'order_id',
    describe: describeOrder,
    past: 'rejected',
  });
}

/** Of one message, from its row or its page. */
export async function changeMessage<T extends Task>(
  asker: Asker,
  message: T,
  status: 'OPENED' | 'DELETED',
): Promise<Outcome<T>> {
  const [outcome] = await carryOut(asker, [message], {
    method: status === 'DELETED' ? 'openConfirmDeletePopup' : '_markRead',
    status,
    folder: 'MESSAGES',
    idName: 'notification_uid',
    resource: '/message_center/message/status/update',
    request: () => ({ original_task_uid: message.notification_uid, status }),
    needsStatus: false,
  });
  return outcome ?? { item: message, name: labelOf(message), outcome: 'unknown', words: '' };
}

export function changeStatus<T extends Task>(
  asker: Asker,
  folder: 'MESSAGES' | 'DOCUMENTS',
  items: readonly T[],
  status: TaskStatus,
): Promise<Outcome<T>[]> {
  return carryOut(asker, items, {
    method: '_changeStatusCheckedItem',
    status,
    folder,
    idName: 'notification_uid',
    resource: '/message_center/status/update',
    request: tasks => ({
      list: tasks.map(({ notification_uid }) => ({ original_task_uid: notification_uid, status })),
    }),
    listedAs: ['notification_uid', 'original_task_uid'],
  });
}

/** The server changes all of them or none. */
export function changeResults<T extends Results>(
  asker: Asker,
  results: readonly T[],
  status: 'OPENED' | 'PENDING',
): Promise<Outcome<T>[]> {
  return carryOut(asker, results, {
    method: '_changeStatusCheckedResultItems',
    status,
    folder: 'RESULTS',
    idName: 'notification_uid',
    resource: '/message_center/result/status/update',
    request: items => ({ status, list: items.flatMap(({ events }) => events) }),
  });
}

export function rejectDocuments<T extends DocumentTask>(
  asker: Asker,
  documents: readonly T[],
  reject_reason: string,
): Promise<Outcome<T>[]> {
  return carryOut(asker, documents, {
    method: '_performActionOnDocument',
    folder: 'DOCUMENTS',
    idName: 'event_id',
    resource: '/message_center/document/update',
    request: items => ({
      action: 'REJECT',
      action_person_id: asker.parent.userId ?? 0,
      action_dt_tm: dayjs().format('MM/DD/YYYY HH:mm:ss'),
      comments: '',
      reject_comments: '',
      reject_reason,
      list: items.map(({ event_id }) => ({ event_id })),
    }),
    listedAs: 'event_id',
    past: 'rejected',
  });
}

function carryOut<
  R extends StoringResource,
  Id extends IdName,
  T extends Named & Pick<MessageCenterItem, Id>,
>(asker: Asker, items: readonly T[], deed: Deed<R, Id, T>): Promise<Outcome<T>[]> {
  return new FolderWork(asker, items, deed).run();
}
