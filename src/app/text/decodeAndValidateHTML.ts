import { type Markup, sanitise } from '../../ui';

/**
 * A site's own markup for an inbox entry, sent as base64: safe to show, or the empty text when it cannot be used.
 * Each byte is one character.
 */
export function decodeAndValidateHTML(base64String: string): Markup | '' {
  let text: string;
  try {
    text = atob(base64String);
  } catch {
    return '';
  }
  const parsed = new DOMParser().parseFromString(text, 'application/xml');
  if (parsed.getElementsByTagNameNS('*', 'parsererror').length > 0) return '';
  const clean = sanitise(text, { data: false });
  return clean.toString() === '' ? '' : clean;
}
