import { type Markup, markup, sanitise } from '../../ui';
import './foreignPage.css';
import usualStyle from './foreignPageContent.css?inline';
import { breaksLines, isFormatted, keepAngles } from './keepAngles';
import { tellSideways } from './tellSideways';

/*
  A note or a site's report is a page of its own, often with a style sheet. It stands in a tree of its own, too: its
  classes, ids and attributes mean nothing to the app around it, and its style sheet reaches nothing else. The element
  `foreign-page` around that tree keeps it in its place; no sheet in the tree can reach that element.
*/

export function sheetOf(css: string): CSSStyleSheet {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  return sheet;
}

const usual = sheetOf(usualStyle);

/**
 * Fills a `foreign-page`. What its style sheet says of the page (`body`) holds for the element that is returned. `own` is
 * the app's sheet for what it adds; the page's counts more.
 */
export function showPage(frame: Element, content: Node, css: string, own?: CSSStyleSheet): HTMLElement {
  const tree = document.createElement('div');
  const [html, body] = [document.createElement('html'), document.createElement('body')];
  const sheet = sheetOf(css.replace(/:root\b/g, 'html'));
  const root = tree.attachShadow({ mode: 'open' });
  root.adoptedStyleSheets = [usual, ...(own ? [own] : []), sheet];
  body.append(content);
  followWithin(body);
  html.append(body);
  root.append(html);
  frame.replaceChildren(tree);
  // Fonts have one name for the whole document.
  const fonts = [...sheet.cssRules].filter(rule => rule instanceof CSSFontFaceRule);
  if (fonts.length > 0) {
    const style = document.createElement('style');
    style.textContent = fonts.map(({ cssText }) => cssText).join('\n');
    frame.append(style);
  }
  return body;
}

/** A link to a place within the page, as in a table of contents, would open the app a second time. */
function followWithin(body: HTMLElement): void {
  body.addEventListener('click', event => {
    const link = event.target instanceof Element && event.target.closest<HTMLAnchorElement>('a[href^="#"]');
    if (!link) return;
    event.preventDefault();
    // In a link a blank or an umlaut may stand as "%20" or as it is.
    const isMeant = (name: string | null) => name && new URL(`#${name}`, location.href).hash === link.hash;
    const places = [...body.querySelectorAll('[id], a[name]')];
    const place = places.find(it => isMeant(it.id) || isMeant(it.getAttribute('name')));
    (place ?? (link.hash === '#top' ? body : undefined))?.scrollIntoView();
  });
}

/** What a `foreign-page` shows, once it stands in the document. */
export function contentOf(frame: Element | null): ParentNode | undefined {
  return frame?.firstElementChild?.shadowRoot ?? undefined;
}

/** The style sheets of a page, as they hold on a screen. */
function stylesIn(html: string): string {
  if (!/<style/i.test(html)) return '';
  const styles = new DOMParser().parseFromString(html, 'text/html').querySelectorAll('style');
  // The marks that hide a sheet from old browsers would cost the next rule within "@media".
  return [...styles]
    .map(({ media, textContent }) => `@media ${media || 'all'}{${textContent.replace(/<!--|-->/g, '')}}`)
    .join('\n');
}

/** Text from outside, a whole page or plain, in markup. */
export function foreignPage(text: string): Markup {
  const words = isFormatted(text)
    ? sanitise(keepAngles(text), { keep: ['id', 'name', 'for', 'form'] })
    : text;
  const content = breaksLines(text) ? markup`<div style="white-space: pre-wrap">${words}</div>` : words;
  return markup`<foreign-page data-css="${stylesIn(text)}"><template>${content}</template></foreign-page>`;
}

/** For a text that is read to its end: none of it hides in a box that scrolls by itself. */
const unrolled =
  'html, body { height: auto !important; max-height: none !important; overflow: visible !important }';

const boxes = '[type="checkbox"], [type="radio"]';
/** A tap would tick "DNR" in a note that says "Full code". What a box stands beside may be a link. */
const untouched = `${boxes}, label[for], label:has(${boxes}) { pointer-events: none } label a[href] { pointer-events: auto }`;

/** In markup its content waits in a template. */
class ForeignPage extends HTMLElement {
  /** Lines that stand at places of their own, as on paper, give a page no height. */
  private readonly _sizes = new ResizeObserver(() =>
    requestAnimationFrame(() => {
      if (this.scrollHeight > this.clientHeight) this.style.minHeight = `${this.scrollHeight}px`;
    }),
  );

  connectedCallback(): void {
    const template = this.querySelector(':scope > template');
    const { css = '' } = this.dataset;
    const opensByTicks = css.includes(':checked'); // parts of the page, without a script
    const own = `${unrolled}\n${opensByTicks ? '' : untouched}`;
    if (template instanceof HTMLTemplateElement)
      tellSideways(this, showPage(this, template.content, `${own}\n${css}`));
    this._sizes.observe(this);
  }

  disconnectedCallback(): void {
    this._sizes.disconnect();
  }
}

if (!customElements.get('foreign-page')) customElements.define('foreign-page', ForeignPage);
