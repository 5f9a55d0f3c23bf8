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
