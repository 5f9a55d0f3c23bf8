import { phone } from '../../phone';

/** Milliseconds. */
const lifetime = 5 * 60_000;

let pauses = 0;
phone()?.on('pause', () => pauses++);

/**
 * A PIN, a password or a finger opens the app to whoever has just given it. Returns whether it still counts: for a
 * few minutes, and only until the app goes into the background.
 */
export function freshEntry(): () => boolean {
  const [time, pausesBefore] = [Date.now(), pauses];
  return () => pauses === pausesBefore && Math.abs(Date.now() - time) < lifetime;
}
