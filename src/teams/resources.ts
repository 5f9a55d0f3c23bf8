import type { OfUser } from '../app/sessionResources';

declare module '../app/requests/Resources' {
  interface Resources {
    /** Makes somebody a member of a team. */
    '/team/prsnl/add': {
      request: OfUser & { person_id: number; team_id: number };
      reply: Record<string, never>;
    };
  }
}
