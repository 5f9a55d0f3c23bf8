import type { OfUser } from '../app/session/sessionResources';

declare module '../app/requests/Resources' {
  interface Resources {
    '/user/nav_filter/update': { request: OfUser & { nav_filter: string }; reply: Record<string, never> };
  }
}
