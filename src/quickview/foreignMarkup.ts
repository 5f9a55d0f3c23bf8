import { keepAngles } from '../app/text/keepAngles';
import { type Markup, markup, sanitise } from '../ui';

/** What the server or the site's report has written, with its formatting. */
export function foreignMarkup(text: string): Markup {
  return /[<&]/.test(text) ? sanitise(keepAngles(text)) : markup`${text}`;
}
