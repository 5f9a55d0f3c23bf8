import { phone } from '../../phone';

/** Hands an address to the phone, for its browser or another app; in a browser it opens beside the app. */
export function openOutside(url: string): void {
  const shell = phone();
  if (shell) shell.openInBrowser(url);
  else window.open(url, '_blank', 'noopener');
}
