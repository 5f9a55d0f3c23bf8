const waiting = new Map<Element, () => void>();
const observer = new MutationObserver(tellConnected);

/** Calls `fn` once, when the element stands in the document. Returns what ends the wait. */
export function whenInDocument(element: Element, fn: () => void): () => void {
  if (waiting.size === 0) observer.observe(document, { childList: true, subtree: true });
  waiting.set(element, fn);
  return () => forget(element);
}

/** Tells those whose element has arrived, without waiting for the observer. */
export function tellConnected(): void {
  for (const [element, fn] of waiting) {
    if (!element.isConnected) continue;
    forget(element);
    try {
      fn();
    } catch (error) {
      reportError(error);
    }
  }
}

function forget(element: Element): void {
  waiting.delete(element);
  if (waiting.size === 0) observer.disconnect();
}
