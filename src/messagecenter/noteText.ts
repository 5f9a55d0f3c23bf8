import { type Markup, markup, sanitise } from '../ui';
import './DMClinicalNoteViewer.css';

/** Other clients send "K <normal, 6.1" as it was typed: such a sign begins no tag, and what follows it must not get lost. */
function readable(html: string): string {
  return html.replace(/<(?![!?])\/?([a-z][\w:-]*)?[^<>]*(>)?/gi, (tag, name = '', end) =>
    end && isTag(name) ? tag : tag.replace('<', '&lt;'),
  );
}

function isTag(name: string): boolean {
  return /[:-]/.test(name) || !(document.createElement(name || 'x') instanceof HTMLUnknownElement);
}

/** Formatted text of other people, which can neither run anything nor lie over the page around it. */
export function noteText(html: string): Markup {
  const onPaper = /color|background/i.test(html) && 'k7r-dm-note-on-paper';
  return markup`<div class="k7r-dm-note-text ${onPaper}">${sanitise(readable(html))}</div>`;
}

/** The same in one line, for a row. */
export function plainText(html: string): string {
  if (!/[<&]/.test(html)) return html;
  const texts = document.createTreeWalker(sanitise(readable(html)).toFragment(), NodeFilter.SHOW_TEXT);
  const words: string[] = [];
  while (texts.nextNode()) words.push(texts.currentNode.nodeValue ?? '');
  return words.join(' ').replace(/\s+/g, ' ').trim();
}
