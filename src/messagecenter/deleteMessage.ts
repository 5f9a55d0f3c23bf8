import { isOnScreen } from '../app/pages/pageCopies';
import type { Asker } from '../app/requests/ask';
import { tellUndone } from '../app/requests/store';
import { pages } from '../ui';
import { confirmItems } from './confirmItems';
import { changeMessage, type Task } from './folderActions';

/** Takes a message out of the user's inbox once that is confirmed. True when it is gone. */
export async function deleteMessage(asker: Asker, message: Task & { task_id: number }): Promise<boolean> {
  const { parent } = asker;
  const isConfirmed = await confirmItems(parent, {
    title: 'Delete message',
    text: 'Are you sure you want to delete this message from your inbox?',
    items: [message],
    is_danger: true,
  });
  if (!isConfirmed) return false;
  const page = pages.active;
  const outcome = await parent.coverWhile(changeMessage(asker, message, 'DELETED'), page);
  const isDone = outcome.outcome === 'done';
  if (isDone) parent.mediator.broadcast('MessageCenterItemDeleted', [message.task_id, true]);
  else tellUndone(parent, 'Failed to delete message.', [outcome], true, !isOnScreen(page));
  return isDone;
}
