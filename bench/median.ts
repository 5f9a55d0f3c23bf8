/** The middle one of several measurements, with the first runs left out as warm-up. */
export function median(measure: () => number, runs = 21, warmUp = 5): number {
  return middleOf(Array.from({ length: runs + warmUp }, measure).slice(warmUp));
}

export function middleOf(times: readonly number[]): number {
  return times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0;
}

/** How many times as long the one takes as the other. They take turns, so that a busy moment slows both. */
export function ratioOf(one: () => number, other: () => number): number {
  return median(() => one() / other());
}

/** How long the work takes until the browser has laid it out. */
export function untilLaidOut(work: () => void): number {
  const start = performance.now();
  work();
  document.body.getBoundingClientRect();
  return performance.now() - start;
}
