import { phone, type Stop } from '../../phone';

let isPaused = false;
phone()?.on('pause', () => {
  isPaused = true;
});
phone()?.on('resume', () => {
  isPaused = false;
});

/** Whether the app is before somebody's eyes: not on a phone in a pocket, nor in a tab behind another. */
export function isInFront(): boolean {
  return !isPaused && document.visibilityState === 'visible';
}

/** Calls the listener each time the app comes to the front. */
export function onReturn(listener: () => void): Stop {
  const stop = phone()?.on('resume', () => listener());
  const seen = () => {
    if (!phone() && isInFront()) listener();
  };
  document.addEventListener('visibilitychange', seen);
  return () => {
    stop?.();
    document.removeEventListener('visibilitychange', seen);
  };
}
