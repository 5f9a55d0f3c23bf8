import type { OfUser } from '../app/session/sessionResources';
import type { FolderCounter } from '../inbox/resources';

declare module '../app/requests/Resources' {
  interface Resources {
    '/message_center/count/get': { request: OfUser; reply: { folder?: FolderCounter[] } };
    /** 1: endorsed. */
    '/pt_data/result/endorse': {
      request: OfUser & { event_id: number; action: 'ENDORSE' };
      reply: { success_ind: number };
    };
  }
}
