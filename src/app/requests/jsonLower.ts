/** The same value with every member name in lower case, at every depth: the health record's reports write them in capitals. */
export function jsonLower(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(jsonLower);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, part]) => [name.toLowerCase(), jsonLower(part)]),
  );
}
