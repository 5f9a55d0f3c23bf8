/**
 * In quotes there may be a "<", such as that of a range: `title="<0.04"`. Letter by letter, iPhones would give up on a long
 * note, and lose what follows its "<".
 */
const quoting = String.raw`[^<>"'=]*(?:=(?:\s*(?:"[^"]*"|'[^']*')|(?!\s*["']))[^<>"'=]*)*(?=>)`;
const angle = new RegExp(
  String.raw`<svg\b[\s\S]*?</svg\s*>|<(?![!?])/?([a-z][\w:-]*)?(${quoting}|[^<>]*)(>)?`,
  'gi',
);
const flags =
  /^(\/|nowrap|noshade|compact|hidden|open|reversed|controls|selected|checked|disabled|readonly|multiple)?$/i;

/** Their text does not show like any other, or not at all. */
const covering =
  /^(audio|canvas|datalist|details|dialog|iframe|meter|noembed|noframes|noscript|plaintext|progress|script|select|style|template|textarea|title|video)$/i;

/** "Code status: <select>, K 6.1" has a blank to fill in. As a tag, it would take the rest with it. */
function coversRest(name: string, rest: string): boolean {
  return covering.test(name) && !new RegExp(`</${name}\\b`, 'i').test(rest);
}

/** "<output 30 ml/h, K >5" begins with the name of a tag, and is none. Word writes tags such as `<o:p>`. */
function isTag(name: string, attributes: string): boolean {
  const isKnown = !name.includes('-') && !(document.createElement(name) instanceof HTMLUnknownElement);
  return name.includes(':') || (isKnown && (attributes.includes('=') || flags.test(attributes.trim())));
}

/**
 * For a text that may be formatted. People and laboratories write "K <normal, 6.1", too: such a sign begins no tag, and
 * what follows it must not get lost.
 */
export function keepAngles(text: string): string {
  return text.replace(angle, (piece: string, name?: string, attributes = '', end?: string, place = 0) =>
    /^<svg/i.test(piece) || (name && end && isTag(name, attributes) && !coversRest(name, text.slice(place)))
      ? piece.replace(/^(<\/?)xmp\b/i, '$1pre') // old reports stand in it, and would be cleaned away with all of their text
      : piece.replaceAll('<', '&lt;'),
  );
}

/** Whether there is a tag in it, or a character as only markup writes it. */
export function isFormatted(text: string): boolean {
  return /&(#\d+|#x[\da-f]+|[a-z]\w+);/i.test(text) || keepAngles(text).includes('<');
}

const withinLines = 'a|abbr|b|big|code|del|em|font|i|ins|mark|s|small|span|strike|strong|sub|sup|tt|u';
const otherTag = new RegExp(`<(?!/?(?:${withinLines})\\b)[a-z]`, 'i');

/** Whether its line breaks end its lines, as in a plain text: none of its tags does. */
export function breaksLines(text: string): boolean {
  return !otherTag.test(keepAngles(text));
}
