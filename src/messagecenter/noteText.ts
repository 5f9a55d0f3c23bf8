import { type Markup, markup, sanitise } from '../ui';
import './DMClinicalNoteViewer.css';

/** Formatted text of other people, which can neither run anything nor lie over the page around it. */
export function noteText(html: string): Markup {
  const onPaper = /color|background/i.test(html) && 'k7r-dm-note-on-paper';
  return markup`<div class="k7r-dm-note-text ${onPaper}">${sanitise(html)}</div>`;
}

/** The same in one line, for a row. */
export function plainText(html: string): string {
  if (!/[<&]/.test(html)) return html;
  const texts = document.createTreeWalker(sanitise(html).toFragment(), NodeFilter.SHOW_TEXT);
  const words: string[] = [];
  while (texts.nextNode()) words.push(texts.currentNode.nodeValue ?? '');
  return words.join(' ').replace(/\s+/g, ' ').trim();
}
