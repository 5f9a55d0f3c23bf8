/** "A", "A and B", "A, B and C", "A, B, C and 1 other.", "A, B, C, and 2 others." A name may hold a comma. */
export function joinNames(names: readonly string[]): string {
  const others = names.length - 3;
  const first = names.slice(0, 3);
  if (others > 1) return `${first.join(', ')}, and ${others} others.`;
  const last = others === 1 ? '1 other.' : first.pop();
  return [first.join(', '), last].filter(Boolean).join(' and ');
}
