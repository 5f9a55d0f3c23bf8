import { foreignPage } from '../app/foreignPage';
import { keepAngles } from '../app/keepAngles';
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

/** The same in one line, for a row. */
export function plainText(html: string): string {
  if (!/[<&]/.test(html)) return html.trim();
  const texts = document.createTreeWalker(read(html).body, NodeFilter.SHOW_TEXT);
  const words: string[] = [];
  while (texts.nextNode()) words.push(texts.currentNode.nodeValue ?? '');
  return words.join(' ').replace(/\s+/g, ' ').trim();
}

export function hasPictures(html: string): boolean {
  return read(html).querySelector('img, svg') !== null;
}
