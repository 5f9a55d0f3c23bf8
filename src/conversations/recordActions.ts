import { type Asker, type AskOptions, type Telling, tryAsk } from '../app/requests/ask';
import { isOn } from '../app/requests/reading';
import type { MessageAction } from './resources';

/** Tells the server what the user has done with a message. False when it has not stored that. */
export async function recordActions(
  asker: Asker,
  method: string,
  message_id: number,
  actions: readonly MessageAction['action_type'][],
  options: AskOptions & Telling = {},
): Promise<boolean> {
  const { userId, sessionId, sessionKey } = asker.parent;
  const request = {
    user_id: userId ?? undefined,
    session_id: sessionId,
    session_key: sessionKey,
    action_list: actions.map(action_type => ({ message_id, action_type, action_value_ind: 1 as const })),
  };
  const resource = '/message/action/create';
  return isOn((await tryAsk(asker, method, resource, request, { isWrite: true, ...options }))?.status);
}
