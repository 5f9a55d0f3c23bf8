import { type Markup, markup } from '../../ui';
import './wholeNumbers.css';

/** For a text whose box may cut it: "1250…" or "…" stands there, never "125…", which would be another dose. */
export function wholeNumbers(text: string): Markup {
  const pieces = text.split(/(\b\d{1,3}(?:[ \u00a0\u202f]\d{3})+(?!\d)|\d(?:[\d.,/:-]*\d)?)/);
  return markup`${pieces.map((piece, index) => (index % 2 === 0 ? piece : markup`<span class="k7r-dm-whole">${piece.replaceAll(' ', '\u00a0')}</span>`))}`;
}
