// What is done with items of the folders: co-signed, refused, opened, deleted. Rows, pages and the actions for many all
// do it here, so that none does twice what another has left open.
import dayjs from 'dayjs';
import type { DAXELMobile } from '../app/DAXELMobile';
import { type Asker, attempt } from '../app/requests/ask';
import { entryOf, mayBeDone } from '../app/requests/journal';
import type { RequestOf, Resource } from '../app/requests/Resources';
import { store, type Verdict } from '../app/requests/store';
import type { FolderType } from '../inbox/resources';
import { describeOrder } from './describeOrder';
import { readFolder } from './readFolder';
import type { MessageCenterItem } from './records';
import type { TaskStatus } from './resources';

/** Whose it is and what: no question and no outcome leaves that out. */
export interface Named {
  patient_name: string;
  subject: string;
  encounter_id?: number;
}

export type Order = Named & Pick<MessageCenterItem, 'order_id'>;
export type RefusedOrder = Order & Pick<MessageCenterItem, 'order_notification_id'>;
export type Task = Named & Pick<MessageCenterItem, 'notification_uid'>;
export type Results = Task & Pick<MessageCenterItem, 'events'>;
export type DocumentTask = Named & Pick<MessageCenterItem, 'event_id'>;

/** What has become of an item. */
export interface Outcome<T> extends Verdict {
  item: T;
  name: string;
}

export function labelOf({ patient_name, subject }: Named): string {
  return [patient_name, subject].filter(Boolean).join(': ');
}

/** What is refused may have been dealt with by somebody else: the list is out of date. */
export function refreshAfter({ mediator }: DAXELMobile, outcomes: readonly Verdict[]): void {
  if (outcomes.some(({ outcome }) => outcome === 'refused')) mediator.broadcast('RefreshInboxList');
}

export function coSign<T extends Order>(asker: Asker, orders: readonly T[]): Promise<Outcome<T>[]> {
  return carryOut(asker, orders, {
    method: '_coSignOrder',
    folder: 'ORDERS',
    idName: 'order_id',
    resource: '/message_center/order/cosign',
    request: items => ({ action: 'COSIGN', list: items.map(({ order_id }) => ({ order_id })) }),
    listedAs: 'order_id',
    needsStatus: true,
    describe: describeOrder,
  });
}

export function refuse<T extends RefusedOrder>(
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
    needsStatus: true,
    describe: describeOrder,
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
    needsStatus: true,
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
    needsStatus: true,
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
    needsStatus: true,
  });
}

interface Work<R extends Resource, T, Id extends keyof MessageCenterItem> {
  /** For the report of a failure. */
  method: string;
  folder: FolderType;
  /** What an item that is done has there; without it, it has left the folder. */
  status?: TaskStatus;
  /** Tells an item from the others of its folder. */
  idName: Id;
  resource: R;
  request(items: readonly T[]): RequestOf<R>;
  /** What holds that id in the answer's list of outcomes. */
  listedAs?: Parameters<typeof store<R, { name: string }>>[4]['idName'];
  /** An answer without `status_ind` is a refusal. */
  needsStatus?: boolean;
  /** What a colleague may change in an item: nothing is done with one that no longer is what its user has confirmed. */
  describe?(item: MessageCenterItem): string;
}

/** Two ways to deal with an item: neither begins while the other is under way. */
const ways: Resource[][] = [
  ['/message_center/order/cosign', '/message_center/order/refuse'],
  ['/message_center/message/status/update', '/message_center/status/update'],
];

async function carryOut<
  R extends Resource,
  Id extends 'order_id' | 'event_id' | 'notification_uid',
  T extends Named & Pick<MessageCenterItem, Id>,
>({ parent, className }: Asker, items: readonly T[], work: Work<R, T, Id>): Promise<Outcome<T>[]> {
  const { method, idName, resource, request, listedAs, needsStatus } = work;
  const rivals = ways.find(resources => resources.includes(resource)) ?? [resource];
  const named = items.map(item => ({
    id: item[idName],
    name: labelOf(item),
    item,
    encntr_id: item.encounter_id,
  }));
  const waiting = named.flatMap(({ id, name, item }): Outcome<T>[] => {
    const other = rivals.map(way => entryOf(way, {}, id)).find(({ isUnderWay }) => isUnderWay);
    const words = `It is still being sent${other?.what && `: ${other.what}`}.`;
    return other ? [{ name, item, outcome: 'unknown', words }] : [];
  });
  const without = (held: Outcome<T>[]) => named.filter(it => !held.some(({ item }) => item === it.item));
  for (const it of without(waiting)) entryOf(resource, it, it.id).begin();
  const changed = await notAsConfirmed({ parent, className }, work, without(waiting));
  for (const { item, outcome } of changed) entryOf(resource, {}, item[idName]).end(outcome);
  const held = [...waiting, ...changed];
  const { items: stored } = await store(
    { parent, className },
    method,
    resource,
    left => request(left.map(({ item }) => item)),
    {
      items: without(held),
      idName: listedAs,
      needsStatus,
      look: async asked => {
        const isDone = await readDone(parent, work);
        return asked.filter(({ id }) => isDone(id));
      },
    },
  );
  refreshAfter(parent, [...stored, ...held]);
  return [...stored, ...held];
}

/** Those that have another dose by now, say, and all when nobody can tell: they are not sent. */
async function notAsConfirmed<T extends Named>(
  asker: Asker,
  {
    method,
    folder,
    idName,
    resource,
    describe,
  }: Pick<
    Work<Resource, never, keyof MessageCenterItem>,
    'method' | 'folder' | 'idName' | 'resource' | 'describe'
  >,
  items: readonly { id: number | string; name: string; item: T }[],
): Promise<Outcome<T>[]> {
  if (!describe) return [];
  const reading = { method, resource: '/message_center/folder/get' as const, payload: { type: folder } };
  const now = await attempt(asker, readFolder(asker.parent, folder), reading);
  if (!now) {
    const words = 'It was not sent this time, as it could not be read again.';
    // An earlier try may have done it.
    const outcomeOf = (id: number | string) => (mayBeDone(resource, id) ? 'unknown' : 'refused');
    return items.map(({ id, name, item }) => ({ name, item, outcome: outcomeOf(id), words }));
  }
  const words = 'It has been changed meanwhile. Please read it again in the list.';
  return items
    .filter(({ id, item: { subject } }) => {
      // An order may wait twice, such as once more with its new dose.
      const current = now.filter(item => item[idName] === id).map(describe);
      return current.length > 0 && !current.includes(subject);
    })
    .map(({ name, item }) => ({ name, item, outcome: 'refused', words }));
}

/** Looks which items are done by now. */
async function readDone(
  parent: DAXELMobile,
  {
    folder,
    idName,
    status = 'DELETED',
  }: Pick<Work<Resource, never, keyof MessageCenterItem>, 'folder' | 'idName' | 'status'>,
): Promise<(id: unknown) => boolean> {
  const waiting = new Map<unknown, string>(
    (await readFolder(parent, folder)).map(item => [item[idName], item.task_status.toUpperCase()]),
  );
  return id => (waiting.get(id) ?? 'DELETED') === status;
}
