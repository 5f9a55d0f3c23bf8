/** For a comparison with what is searched for: phones write "O’Brien" where others write "O'Brien". */
export function searchable(text: string): string {
  return text.toLowerCase().replace(/[‘’]/g, "'").replace(/[“”]/g, '"');
}
