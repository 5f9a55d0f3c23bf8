import { foreignPage } from '../app/text/foreignPage';
import { keepAngles } from '../app/text/keepAngles';
import { type Markup, markup, sanitise } from '../ui';
import './noteText.css';

/** Formatted text of other people, which can neither run anything nor lie over the page around it. */
export function noteText(html: string): Markup {
  const onPaper = /color|background/i.test(html) && 'k7r-dm-note-on-paper';
  return markup`<div class="k7r-dm-note-text ${onPaper}">${foreignPage(html)}</div>`;
}

/** To look into; it loads nothing. */
function read(html: string): Document {
  return new DOMParser().parseFromString(sanitise(keepAngles(html)).toString(), 'text/html');
}

const withinLines =
  'a, abbr, b, bdi, big, cite, code, em, font, i, ins, mark, q, small, span, strong, sub, sup, tt, u';
const struckOut = 's, strike, del, [style*="line-through"]';

/** The same in one line, for a row or a question. A dose keeps its meaning: "1<b>0</b> mg" is 10 mg, and 10<sup>9</sup> not 109. */
export function plainText(html: string): string {
  if (!/[<&]/.test(html)) return html.trim();
  const { body } = read(html);
  for (const former of body.querySelectorAll(struckOut)) former.remove();
  for (const power of body.querySelectorAll('sup')) power.prepend('^');
  for (const block of body.querySelectorAll(`:not(${withinLines})`)) {
    block.before(' ');
    block.after(' ');
  }
  return body.textContent.replace(/\s+/g, ' ').trim();
}

export function hasWords(html: string): boolean {
  return read(html).body.textContent.trim() !== '';
}

export function hasPictures(html: string): boolean {
  return read(html).querySelector('img, svg') !== null;
}
