/** In the local storage, as long as there is room: nobody is kept out, and nothing fails, because it is full. */
export function remember(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // A former value would say something else.
    localStorage.removeItem(key);
  }
}
