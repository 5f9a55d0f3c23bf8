import type { DAXELMobile } from '../app/DAXELMobile';
import { screenClass } from '../start';

/** Over the earlier inbox: the router would lead back to the other one. */
export function openConversation(app: DAXELMobile, conversationId: number): void {
  const ViewConversation = screenClass('DMViewConversation');
  app.openPage(new ViewConversation(app, conversationId).render(), null, true);
}
