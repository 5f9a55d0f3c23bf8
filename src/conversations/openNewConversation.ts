import type { DAXELMobile } from '../app/DAXELMobile';
import { screenClass } from '../start';
import { pages } from '../ui';
import type { NewConversationPageData } from './NewConversationPageData';

/** Opens the page of a new conversation over the one on screen, with what is known of it already. */
export function openNewConversation(app: DAXELMobile, entered?: Partial<NewConversationPageData>): void {
  const CreateConversation = screenClass('DMCreateConversation');
  const page = new CreateConversation(
    app,
    pages.active ?? null,
    conversation => app.mediator.broadcast('NewConversation', [conversation]),
    entered,
  );
  app.openPage(page.render(), null, true);
}
