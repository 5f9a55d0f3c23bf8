const number = String.raw`(?:\d{1,3}(?:[ \u00a0\u202f]\d{3})+(?!\d)|[.,]?\d+(?:[.,'’]\d+)*)`;
const date = String.raw`(?<date>\d\d/\d\d(?:/(?:\d{4}|\d\d(?= \d\d:\d\d)))?|\d{4}-\d\d-\d\d)(?![\d/-])`;
/** One of them may stand for a dose: "1250", "25 000", "10-12", "1/2" or "120/80"; or for a character, as markup writes it. */
const figures = new RegExp(String.raw`&#?\w+;|${date}|${number}(?:[-–/]${number})*`, 'g');

/** Where a text can be cut: at this position, or before the figures there, of which a part would be another dose. */
export function placeToCut(text: string, position: number): number {
  for (const { index, 0: found, groups } of text.matchAll(figures)) {
    if (index >= position) break;
    if (index + found.length <= position) continue;
    if (!groups?.date) return index;
    // A site may want the day of a date alone.
    return /^\d/.test(text.slice(position)) ? text.slice(0, position).replace(/\d+$/, '').length : position;
  }
  return position;
}
