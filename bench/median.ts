/** The middle one of several measurements, in milliseconds, with the first runs left out as warm-up. */
export function median(measure: () => number, runs = 21, warmUp = 5): number {
  const times = Array.from({ length: runs + warmUp }, measure).slice(warmUp);
  return times.toSorted((a, b) => a - b)[Math.floor(runs / 2)] ?? 0;
}

/** How long the work takes until the browser has laid it out. */
export function untilLaidOut(work: () => void): number {
  const start = performance.now();
  work();
  document.body.getBoundingClientRect();
  return performance.now() - start;
}
