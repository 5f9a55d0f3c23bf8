import type { MessageData } from './messages';

type Message = Pick<MessageData, 'sender_id' | 'sender_name' | 'recipients'>;

interface ReplyRecipient {
  person_id: number;
  name: string;
  /** 0: it is for them; 1: they get a copy */
  cc_ind: number;
}

/**
 * Everybody on a message whom a reply reaches, each once. Who has sent it is always among them; a pool or anybody else
 * without an id is not.
 */
export function everybodyOn({ sender_id, sender_name, recipients }: Message): ReplyRecipient[] {
  const all = new Map<number, ReplyRecipient>();
  for (const { to_prsnl_id: person_id, to_prsnl_name: name, cc_ind } of recipients)
    if (!all.has(person_id))
      all.set(person_id, { person_id, name, cc_ind: person_id !== sender_id && cc_ind === 0 ? 0 : 1 });
  if (!all.has(sender_id)) all.set(sender_id, { person_id: sender_id, name: sender_name, cc_ind: 0 });
  return [...all.values()].filter(({ person_id }) => person_id > 0);
}
