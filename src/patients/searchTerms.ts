/** What was typed, with no blank after a comma, and "O'Brien" as the health record writes it, not as phones do. */
export function normalisedName(typed: string): string {
  return typed.trim().replace(/, +/g, ',').replace(/[‘’]/g, "'");
}

/** A name's terms, the last name first, from "Last, First" or "First Last". */
export function nameTerms(typed: string): { term: string }[] {
  const name = normalisedName(typed);
  const firstWord = (piece = '') => piece.split(' ')[0] ?? '';
  const words = name.split(' ');
  let terms = [name];
  if (name.includes(',')) {
    const [last, first] = name.split(',');
    terms = [firstWord(last), firstWord(first)];
  } else if (words.length > 1) terms = [words[1] ?? '', words[0] ?? ''];
  return terms.map(term => ({ term }));
}
