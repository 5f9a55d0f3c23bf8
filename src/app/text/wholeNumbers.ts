import { type Markup, markup } from '../../ui';
import './wholeNumbers.css';

const whole = (text: string) => markup`<span class="k7r-dm-whole">${text.replaceAll(' ', '\u00a0')}</span>`;

/** Keeps together each piece that `parts`, one group, matches. */
const keepWhole = (text: string, parts: RegExp) =>
  text.split(parts).map((piece, index) => (index % 2 === 0 ? piece : whole(piece)));

/** With a sign before it: beside these boxes a line may end, and "-1200" or "<60" would lose it. */
const numbers =
  /((?:[<>≤≥]=?)?(?:(?<![^\s([<=>≤≥])[-−])?(?:\b\d{1,3}(?:[ \u00a0\u202f]\d{3})+(?!\d)|\d(?:[\d.,/:-]*\d)?))/;

/**
 * For a text whose box may cut it: "1250…" or "…" stands there, never "125…", which would be another dose. What stands first in
 * a line is cut all the same: nothing stands there.
 */
export function wholeNumbers(text: string): Markup {
  return markup`${whole('')}${keepWhole(text, numbers)}`;
}

/** For a text that is shown in full: no line ends within 555-0100 or "5B". */
export function unbrokenNumbers(text: string): Markup {
  return markup`${keepWhole(text, /(\S*\d\S*)/)}`;
}
