/** For a comparison with what is searched for: keyboards differ in "O’Brien", in the Turkish "İ" and in how they compose accents. */
export function searchable(text: string): string {
  const plain = text.normalize().replace(/[İı]/g, 'i');
  // In capitals "ß" is "SS", as in a list's names.
  return plain.toLowerCase().toUpperCase().replace(/[‘’]/g, "'").replace(/[“”]/g, '"');
}
