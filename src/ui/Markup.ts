import DOMPurify, { type UponSanitizeAttributeHook } from 'dompurify';
import { hasNamesFromRight, isolateNames } from './isolateNames';

const escapes: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

export function escapeText(text: string): string {
  return text.replace(/[&<>"']/g, sign => escapes[sign] ?? sign);
}

/** What may stand in a `markup` slot. Text is escaped; only Markup goes in as it is. */
export type MarkupPart = Markup | string | number | null | undefined | false | readonly MarkupPart[];

const key = Symbol('markup');

/** Reads all markup but parts of a table, which can stand in a template alone. */
const reader = document.createElement('div');
const template = document.createElement('template');
const partOfTable = /^\s*<(t[dhrbf]|col|caption)/i;

/** Markup that is safe to put into the page: by `markup` and `sanitise`, or from a file of this project by `ownMarkup`. */
export class Markup {
  constructor(
    private readonly _html: string,
    madeWith: symbol,
    /** It may be stored again: it gets no elements that it did not have. */
    private readonly _isForeign = false,
  ) {
    if (madeWith !== key) throw new TypeError('Markup is made by markup`…` or sanitise()');
  }

  toString(): string {
    return this._html;
  }

  /** Browsers read markup without elements of our own in half the time: the icons come in afterwards. */
  toFragment(): DocumentFragment {
    if (partOfTable.test(this._html)) {
      template.innerHTML = this._html;
      return this._shown(document.importNode(template.content, true));
    }
    reader.innerHTML = this._html.replace(/<ui-icon\b([^>]*)><\/ui-icon>/g, '<i data-ui-icon$1></i>');
    const fragment = document.createDocumentFragment();
    while (reader.firstChild) fragment.append(reader.firstChild);
    for (const mark of fragment.querySelectorAll('[data-ui-icon]')) mark.replaceWith(iconOf(mark));
    return this._shown(fragment);
  }

  private _shown(fragment: DocumentFragment): DocumentFragment {
    return this._isForeign || !hasNamesFromRight(this._html) ? fragment : isolateNames(fragment);
  }

  /** The one element that this markup holds. */
  toElement(): HTMLElement {
    const element = this.toFragment().firstElementChild;
    if (!(element instanceof HTMLElement))
      throw new TypeError(`No element in markup: ${this._html.slice(0, 80)}`);
    return element;
  }
}

/** Its name comes last: by then the icon knows whether it has a label. */
function iconOf(mark: Element): HTMLElement {
  const icon = document.createElement('ui-icon');
  const name = mark.getAttribute('name');
  for (const attribute of mark.attributes)
    if (!['name', 'data-ui-icon'].includes(attribute.name))
      icon.setAttribute(attribute.name, attribute.value);
  if (name !== null) icon.setAttribute('name', name);
  return icon;
}

function write(part: MarkupPart): string {
  if (part instanceof Markup) return part.toString();
  if (Array.isArray(part)) return part.map(write).join('');
  if (part === null || part === undefined || part === false) return '';
  return escapeText(String(part));
}

/** markup`<p><b>${name}</b></p>`: what is inserted is text, unless it is Markup itself. */
export function markup(strings: TemplateStringsArray, ...parts: MarkupPart[]): Markup {
  return new Markup(
    strings.reduce((html, string, index) => html + write(parts[index - 1]) + string),
    key,
  );
}

// A link in it must not take the app's own page away.
DOMPurify.addHook('afterSanitizeAttributes', element => {
  if (!element.hasAttribute('href') && !element.hasAttribute('xlink:href')) return;
  element.setAttribute('target', '_blank');
  element.setAttribute('rel', 'noopener noreferrer');
});

/** The elements of a formatted text. */
const formatting =
  'b blockquote br code del div em h1 h2 h3 h4 h5 h6 hr i ins li mark ol p pre s small span strike strong sub sup table tbody td tfoot th thead tr u ul'.split(
    ' ',
  );

/** Without these a value would stand below another day, and the third of a list would be its first. */
const places = ['colspan', 'rowspan', 'start', 'reversed', 'type', 'value'];

/** What else begins a line: without it, "4" and "10 units" would read as "410 units". */
const lines =
  'address article aside center dd details dialog dir dl dt fieldset figcaption figure footer form header hgroup legend main menu nav search section summary'.split(
    ' ',
  );
const lineStart = new RegExp(`<(${lines.join('|')})[\\s/>]`, 'i');

const groups = 'table, thead, tbody, tfoot, tr, ul, ol';

/** Without its attributes, what a style strikes out would read as valid, and 10⁹ as 109. */
function keepMeaning(html: string): string {
  if (!/line-through|vertical-align/.test(html) && !lineStart.test(html)) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const mark = (element: Element, tag: string) => {
    const marked = document.createElement(tag);
    marked.append(...element.childNodes);
    element.append(marked);
  };
  for (const styled of body.querySelectorAll<HTMLElement>('[style*="line-through"]'))
    for (const element of styled.matches(groups) ? styled.querySelectorAll('td, th, li') : [styled])
      mark(element, 's');
  for (const styled of body.querySelectorAll<HTMLElement>('[style*="vertical-align"]:not(sup, sub)'))
    if (/^(sup|sub)/.test(styled.style.verticalAlign)) mark(styled, styled.style.verticalAlign.slice(0, 3));
  for (const element of body.querySelectorAll(`:is(${lines}):not(:empty)`)) {
    const line = document.createElement('div');
    line.append(...element.childNodes);
    element.replaceWith(line);
  }
  return body.innerHTML;
}

/** By these an element would press the app's buttons, close its details, or pass for one of its settings. */
const namesAndLinks = ['id', 'name', 'for', 'form', 'popovertarget', 'commandfor'];

/**
 * Foreign markup (from a server, a colleague, a site's own templates), stripped of all that could run, and of
 * what would reach beyond it: its style sheets hold for the whole page, its forms leave it, its popovers cover it,
 * its `data-action` would name a button of the page around, its `for` another one. `keep` names attributes that only
 * the caller reads, such as `field` in a site's report, or that reach no further than a tree of its own, such as `id`;
 * of others than HTML's own, only `data-…` stay by themselves, and without `data` not even these: what stands among the
 * app's own buttons must not pass for one.
 * `strict` keeps formatted text alone: no pictures or links, and no attributes but those of tables and lists.
 *
 * Give the element that shows it `contain: content`, or parts of it could lie over the page around.
 */
export function sanitise(
  html: string,
  { keep = [], strict = false, data = true }: { keep?: string[]; strict?: boolean; data?: boolean } = {},
): Markup {
  if (strict)
    return new Markup(
      DOMPurify.sanitize(keepMeaning(html), {
        ALLOWED_TAGS: formatting,
        ALLOWED_ATTR: places,
        ALLOW_DATA_ATTR: false,
        ALLOW_ARIA_ATTR: false,
      }),
      key,
      true,
    );
  // DOMPurify would check their texts as addresses, and cut the blanks around them.
  const keepAttribute: UponSanitizeAttributeHook = (_element, attribute) => {
    if (keep.includes(attribute.attrName)) attribute.forceKeepAttr = true;
  };
  if (keep.length > 0) DOMPurify.addHook('uponSanitizeAttribute', keepAttribute);
  try {
    return new Markup(
      DOMPurify.sanitize(html, {
        FORBID_TAGS: ['style', 'form'],
        FORBID_ATTR: ['data-action', 'popover', ...namesAndLinks],
        ALLOW_DATA_ATTR: data,
      }),
      key,
      true,
    );
  } finally {
    if (keep.length > 0) DOMPurify.removeHook('uponSanitizeAttribute', keepAttribute);
  }
}

/** A file of this project's own (an icon, a template), imported as text. Nothing else: it cleans nothing. */
export function ownMarkup(file: string): Markup {
  return new Markup(file, key);
}
