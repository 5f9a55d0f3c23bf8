const signs: Record<string, string> = {
  '13': '',
  '10': '\n',
  '36': '$',
  '61': '=',
  '39': "'",
  '34': '"',
  '94': '^',
  '92': '\\',
};

/**
 * A stored text as people read it. Only for display: what goes back to the server is the stored text itself.
 */
export function _convertAsciiToChar(stored: string): string {
  return stored.replace(/&#(13|10|36|61|39|34|94|92);/g, (code, number: string) => signs[number] ?? code);
}

const lineBreak = '&#13;&#10;';

/** A text as the health record stores it. What is stored already stays as it is. */
export function _convertCharToAscii(text: string): string {
  return text
    .replace(/<br>|\n/g, lineBreak)
    .replace(/\r/g, '')
    .replace(/[$='"^\\]/g, sign => `&#${sign.charCodeAt(0)};`);
}

const characters = new Intl.Segmenter();

/** The longest beginning of `text`, in whole characters, whose stored form has at most `limit` units. */
export function cutToStored(text: string, limit: number, storedForm = _convertCharToAscii): string {
  if (text.length <= limit && storedForm(text).length <= limit) return text;
  let length = 0;
  for (const { segment, index } of characters.segment(text)) {
    length += storedForm(segment).length;
    if (segment === '>' && text.startsWith('<br', index - 3)) length += lineBreak.length - '<br>'.length;
    if (length > limit) return text.slice(0, index);
  }
  return text;
}

/** A text in pieces of at most `size` units. None of them ends within a character. */
export function piecesOf(text: string, size: number): string[] {
  const pieces: string[] = [];
  for (let start = 0; start < text.length; ) {
    const splits = /[\uD800-\uDBFF]/.test(text[start + size - 1] ?? '');
    const end = start + size - (splits ? 1 : 0);
    pieces.push(text.slice(start, end));
    start = end;
  }
  return pieces;
}
