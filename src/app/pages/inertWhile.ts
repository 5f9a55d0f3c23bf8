/**
 * Nothing can be written or tapped there until the work has ended: it would be lost, or done twice. A load mask alone does
 * not keep back who goes on without waiting.
 */
export async function inertWhile<T>(work: Promise<T>, ...parts: readonly HTMLElement[]): Promise<T> {
  for (const part of parts) part.inert = true;
  try {
    return await work;
  } finally {
    for (const part of parts) part.inert = false;
  }
}
