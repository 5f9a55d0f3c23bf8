import { type Markup, markup, sanitise } from '../ui';

/** Tags that mean what they say: formatting, and what has to go with all that it holds. */
const tags =
  'a b big blockquote br center code del div em font h1 h2 h3 h4 h5 h6 hr i img ins li mark ol p pre s script small span strike strong style sub sup table tbody td tfoot th thead tr tt u ul';
const noTag = new RegExp(`<(?!/?(?:${tags.replaceAll(' ', '|')})(?:\\s[^<>]*)?/?>)`, 'gi');

/** Charted texts are formatted at times. What is no tag, as in "<LLOQ" or "K <low", stays in sight. */
export function keepAngles(text: string): string {
  return text.replace(noTag, '&lt;');
}

/** What the server or the site's report has written, with its formatting. */
export function foreignMarkup(text: string): Markup {
  return /[<&]/.test(text) ? sanitise(keepAngles(text)) : markup`${text}`;
}
