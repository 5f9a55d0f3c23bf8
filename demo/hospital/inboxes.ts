/*
 * Defines what waits for a user and hands out the stored inbox itself, so that changes made by one
 * handler are seen by the others.
 */
import type { FolderType } from '../../src/inbox/resources';
import type { MessageCenterItem } from '../../src/messagecenter/records';
import type { ReminderRecord } from '../../src/reminders/records';
import type { HospitalData } from './seed';

/** What waits for a user. */
export interface UserInbox {
  reminders: ReminderRecord[];
  folders: Record<FolderType, MessageCenterItem[]>;
}

/**
 * An unknown user gets an empty inbox that is stored before it is returned; otherwise items added
 * to it would be lost at the next call.
 */
export function inboxOf({ inboxes }: Pick<HospitalData, 'inboxes'>, user_id: number): UserInbox {
  const inbox = inboxes.get(user_id) ?? {
    reminders: [],
    folders: { MESSAGES: [], ORDERS: [], DOCUMENTS: [], RESULTS: [] },
  };
  inboxes.set(user_id, inbox);
  return inbox;
}

/** Markup as sites send it. */
export function markup64(markup: string): string {
  return Buffer.from(markup).toString('base64');
}
