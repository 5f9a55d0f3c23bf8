/** What may be told of a payload: its field names and ids, as JSON text. */
export function outline(payload: unknown): string {
  return (
    JSON.stringify(payload, (name, value) => {
      if (typeof value === 'object') return value;
      return typeof value === 'number' && /(^|_)ids?$/i.test(name) ? value : '…';
    }) ?? ''
  );
}
