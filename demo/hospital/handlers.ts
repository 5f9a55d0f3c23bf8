// To add an area: write `export const areaHandlers = { … } satisfies Partial<Handlers>` in demo/hospital/<area>.ts
// and spread it below; what its resources.ts declares and nobody answers does not compile.
import type { ReplyOf, Resource, ServerResources } from '../../src/app/requests/Resources';
import { contactHandlers } from './contacts';
import { conversationHandlers, conversationServerHandlers } from './conversations';
import { earlierInboxHandlers } from './earlierInbox';
import { elementHandlers } from './elements';
import type { Hospital } from './Hospital';
import { handoffHandlers } from './handoff';
import { inboxHandlers } from './inbox';
import { messageCenterHandlers } from './messageCenter';
import { navigationHandlers, navigationServerHandlers } from './navigation';
import { patientListHandlers } from './patientlist';
import { planHandlers } from './plans';
import { quickViewHandlers } from './quickview';
import { recipientHandlers } from './recipients';
import { reminderHandlers } from './reminders';
import { resultHandlers } from './results';
import { sessionHandlers, sessionServerHandlers } from './session';
import { subscriptionHandlers } from './subscriptions';
import { teamHandlers } from './teams';
import type { Params, Received, ServerResource } from './types';

export type Handlers = {
  [R in Resource]: (request: Received<R>, hospital: Hospital) => ReplyOf<R>;
};

/** The application server's; `params` holds the ":name" pieces of the path. */
export type ServerHandlers = {
  [R in ServerResource]: (
    request: Received<R>,
    hospital: Hospital,
    params: Params<R>,
  ) => ServerResources[R]['reply'];
};

export const handlers: Handlers = {
  ...sessionHandlers,
  ...navigationHandlers,
  ...patientListHandlers,
  ...elementHandlers,
  ...subscriptionHandlers,
  ...planHandlers,
  ...handoffHandlers,
  ...inboxHandlers,
  ...reminderHandlers,
  ...messageCenterHandlers,
  ...earlierInboxHandlers,
  ...resultHandlers,
  ...quickViewHandlers,
  ...contactHandlers,
  ...conversationHandlers,
  ...teamHandlers,
  ...recipientHandlers,
};

export const serverHandlers: ServerHandlers = {
  ...sessionServerHandlers,
  ...navigationServerHandlers,
  ...conversationServerHandlers,
};

/** Resources whose older report answers with upper-case names. */
export const upperCase = new Set<Resource>(['/user/get/me', '/user/prefs/get', '/encounter/info/get']);
