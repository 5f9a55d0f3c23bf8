import { breaksLines, isFormatted, keepAngles } from '../app/text/keepAngles';
import { type Markup, markup, sanitise } from '../ui';

const blocks = 'div, p, li, td, th, blockquote, pre, h1, h2, h3, h4, h5, h6';

/**
 * A formatted text as it is stored: each line a block of its own, because a stored `<br>` comes back as a blank, and
 * two lines as one.
 */
export function toStoredLines(html: string): string {
  const text = document.createElement('div');
  text.append(sanitise(html, { strict: true }).toFragment());
  for (let mark = text.querySelector('br'); mark; mark = text.querySelector('br')) endLine(mark, text);
  for (const block of text.querySelectorAll(blocks)) if (!block.hasChildNodes()) block.textContent = '\u00a0';
  return text.innerHTML;
}

/** A stored text, which may be a plain one. */
export function formattedLines(stored: string): Markup {
  if (isFormatted(stored)) {
    const html = keepAngles(stored);
    // Within a tag, where Word has line breaks, they stay.
    const inLines = () => html.replace(/<[^<>]*>|\n/g, piece => (piece === '\n' ? '<br>' : piece));
    return sanitise(breaksLines(stored) ? inLines() : html, { strict: true });
  }
  const lines = stored ? stored.split('\n') : [];
  return markup`${lines.map(line => markup`<div>${line}</div>`)}`;
}

/** The same for an editor, which needs a `<br>` in an empty line. */
export function toEditorLines(stored: string): string {
  const text = document.createElement('div');
  text.append(formattedLines(stored).toFragment());
  for (const block of text.querySelectorAll(blocks))
    if (/^[\s\u00a0]*$/.test(block.innerHTML.replaceAll('&nbsp;', ' '))) block.innerHTML = '<br>';
  return text.innerHTML;
}

function endLine(mark: HTMLBRElement, text: HTMLElement): void {
  let block = mark.closest(blocks) ?? text;
  if (block === text || block.matches('li, td, th, blockquote')) {
    // These are no lines themselves.
    const line = document.createElement('div');
    line.append(...block.childNodes);
    block.append(line);
    block = line;
  }
  const rest = document.createRange();
  rest.setStartAfter(mark);
  rest.setEnd(block, block.childNodes.length);
  const isLast = rest.toString() === '' && !rest.cloneContents().querySelector('br, hr, table, ul, ol');
  if (!isLast) {
    const line = document.createRange();
    line.setStart(block, 0);
    line.setEndBefore(mark);
    const before = block.cloneNode(false) as HTMLElement;
    before.append(line.extractContents());
    block.before(before);
  }
  mark.remove();
}
