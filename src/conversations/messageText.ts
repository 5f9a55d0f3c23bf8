const references: Record<string, string> = { '^': '&#94;', '<': '&#60;', '>': '&#62;' };
const signs = Object.fromEntries(Object.entries(references).map(([sign, reference]) => [reference, sign]));

/** A message as the health record stores it: its reports mishandle these signs. What is stored already stays as it is. */
export function encodeMessage(text: string): string {
  return text.replace(/[\^<>]/g, sign => references[sign] ?? sign);
}

/** A stored message as people read it. Reports write a line break as a backslash and a letter. */
export function decodeMessage(stored: string): string {
  return stored
    .replace(/(\\r)?\\n/g, '\n')
    .replace(/&#(94|60|62);/g, reference => signs[reference] ?? reference);
}
