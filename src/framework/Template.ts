import Mustache from 'mustache';
import { Markup, ownMarkup } from '../ui';

/** An unescaped slot takes Markup as it is; a plain text is escaped there like anywhere else. */
class SafeWriter extends Mustache.Writer {
  override unescapedValue(token: string[], context: Mustache.Context): string {
    const value: unknown = context.lookup(token[1] ?? '');
    if (value === null || value === undefined || value === false) return '';
    return value instanceof Markup ? value.toString() : Mustache.escape(value);
  }
}

const writer = new SafeWriter();

/** Fills a mustache template. `{{name}}` is text; `{{{name}}}` takes Markup. */
export function renderTemplate(template: string, view: object = {}): Markup {
  return ownMarkup(writer.render(template, view));
}

export interface TemplateComponent {
  /** In upper case. */
  tagName: string;
  attributes: Record<string, string>;
}

/** The places for components in a template: its tags that HTML doesn't know, in document order. */
export function templateComponents(template: string): TemplateComponent[] {
  const elements = [...ownMarkup(template).toFragment().querySelectorAll('*')];
  return elements
    .filter(element => element instanceof HTMLUnknownElement || element.matches(':not(:defined)'))
    .map(({ tagName, attributes }) => ({
      tagName,
      attributes: Object.fromEntries([...attributes].map(({ name, value }) => [name, value])),
    }));
}
