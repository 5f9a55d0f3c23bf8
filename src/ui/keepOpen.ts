/** Opens and closes the `<details data-key="…">` of a fresh drawing as they were in the old one. */
export function keepOpen(before: ParentNode, after: ParentNode): void {
  const states = new Map<string, boolean>();
  for (const details of before.querySelectorAll<HTMLDetailsElement>('details[data-key]'))
    states.set(details.dataset.key ?? '', details.open);
  for (const details of after.querySelectorAll<HTMLDetailsElement>('details[data-key]'))
    details.open = states.get(details.dataset.key ?? '') ?? details.open;
}
