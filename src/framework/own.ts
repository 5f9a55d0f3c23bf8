import type { Stop } from '../phone';

/**
 * What an owner has started ends with it; at once, when the owner has ended already. Call what is returned to end it
 * before.
 */
export function own(owner: AbortSignal, stop: Stop): Stop {
  const end = () => {
    owner.removeEventListener('abort', end);
    stop();
  };
  if (owner.aborted) stop();
  else owner.addEventListener('abort', end);
  return end;
}
