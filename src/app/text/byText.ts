/** Sorts by a text of each item, as the characters' codes go. */
export function byText<T>(textOf: (item: T) => string): (a: T, b: T) => number {
  return (a, b) => {
    const [first, second] = [textOf(a), textOf(b)];
    return first === second ? 0 : first < second ? -1 : 1;
  };
}
