import Mustache from 'mustache';
import type { DateOptions } from '../app/DaxelMobileUtilities';
import { recordOf, recordsOf, textOf } from '../app/requests/reading';
import { keepAngles } from '../app/text/keepAngles';
import { medicationState } from '../chart/medicationState';
import { _convertAsciiToChar } from '../records/storedText';
import { type Markup, sanitise } from '../ui';
import { forReport } from './forReport';
import type { QuickViewReply } from './resources';

/** By names that come from outside, so it inherits none. */
type Named<T> = Record<string, T>;
type ReportValues = Named<string | Named<string>[]>;

const named = <T>(): Named<T> => Object.create(null);

/** What a report finds by name: the values of all entries, and under the name with "_list" their rows. */
export function reportValues(
  reply: QuickViewReply,
  localDates: (text: string, options?: DateOptions) => string,
): ReportValues {
  const values: ReportValues = named();
  const entries = Object.entries(reply).flatMap(([list, members]) =>
    recordsOf(members).map(entry => ({ entry, isCharted: list === 'element' })),
  );
  for (const { entry, isCharted } of entries) {
    const { name: key, value, item, med } = entry;
    const name = textOf(key);
    if (!name) continue;
    const shown = (text: unknown) => localDates(_convertAsciiToChar(textOf(text)), { isCharted });
    if (textOf(value)) values[name] = shown(value);
    if (!Array.isArray(item) || item.length === 0) continue;
    const states: unknown[] = Array.isArray(med) ? med : [];
    // What one row lacks, and another has, would be looked for among the values: a drain would get the whole day's output.
    const lacking = named<string>();
    for (const member of item.flatMap(row => Object.keys(recordOf(row)))) lacking[member] = '';
    values[`${name}_list`] = item.flatMap((row: unknown, position) => {
      const texts: Named<string> = Object.create(lacking);
      let state = medicationState(states[position]);
      for (const [member, text] of Object.entries(recordOf(row))) {
        if (!textOf(text)) continue;
        texts[member] = state + shown(text);
        state = ''; // with the name, or with what stands in its place
      }
      return Object.keys(texts).length > 0 ? [texts] : [];
    });
  }
  return values;
}

/** What a report inserts unescaped may be formatted. Rows are no text: without a section around them they are left out. */
class ReportWriter extends Mustache.Writer {
  override escapedValue(token: string[], context: Mustache.Context): string {
    return Mustache.escape(textOf(context.lookup(token[1] ?? '')));
  }

  override unescapedValue(token: string[], context: Mustache.Context): string {
    return keepAngles(forReport(textOf(context.lookup(token[1] ?? ''))));
  }
}

/** Of a placeholder, besides those with a "_" in their names. */
const attributes =
  'id name for form field relation numeric format maxline startline cutoff fitcols fitrows abbreviate bullet prefix suffix newline before after'.split(
    ' ',
  );

/**
 * The site's report with a patient's values, and the style sheets that stand in it. Comments go first: they may
 * stand inside a tag, and in a sheet they hold the rules that a site has put away.
 */
export function fillReport(template: string, values: ReportValues): { report: Markup; css: string } {
  const styles: string[] = [];
  const html = new ReportWriter()
    .render(template, values)
    .replace(/<!--[\s\S]*?-->/g, '')
    .replace(/<style\b([^>]*)>([\s\S]*?)<\/style\s*>/gi, (_element, given: string, css: string) => {
      const [, quoted = ''] = /\bmedia\s*=\s*("[^"]*"|'[^']*'|\S+)/i.exec(given) ?? [];
      const media = quoted.replace(/["']/g, '').trim();
      styles.push(/^(all|screen)?$/i.test(media) ? css : `@media ${media} {${css}}`);
      return '';
    });
  const own = html.toLowerCase().match(/\b[a-z\d]+_\w+(?=\s*=)/g) ?? []; // HTML has no such names
  return { report: sanitise(html, { keep: [...attributes, ...new Set(own)] }), css: styles.join('\n') };
}
