import type { Handlers } from './handlers';
import { countsFor } from './inbox';
import { endorseResults } from './messageCenter';

export const earlierInboxHandlers = {
  '/message_center/count/get': ({ user_id }, hospital) => ({ folder: countsFor(hospital, user_id).folder }),
  '/pt_data/result/endorse': ({ user_id, event_id }, hospital) => ({
    success_ind: endorseResults(hospital, user_id, [{ event_id }]).status_ind,
  }),
} satisfies Partial<Handlers>;
