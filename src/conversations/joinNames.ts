/** "A", "A and B", "A, B and C", "A, B, C and 1 other.", "A, B, C, and 2 others." */
export function joinNames(names: readonly string[]): string {
  const others = names.length - 3;
  if (others <= 0) return names.join(', ').replace(/, (?=[^,]*$)/, ' and ');
  const first = names.slice(0, 3).join(', ');
  return others === 1 ? `${first} and 1 other.` : `${first}, and ${others} others.`;
}
