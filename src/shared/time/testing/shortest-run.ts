/** How long some work takes in the best of five runs. The others may also wait for a busy machine. */
export function shortestRunMs(work: (run: number) => unknown): number {
  const runs = Array.from({ length: 5 }, (_, run) => {
    const startMs = performance.now();
    work(run);
    return performance.now() - startMs;
  });
  return Math.min(...runs);
}
