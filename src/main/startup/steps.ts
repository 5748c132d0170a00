/** One thing that starting does, under the name that a report of its failure carries. */
export type StartStep = readonly [name: string, run: () => unknown];

/** Runs the steps in their order; the first that fails ends the row and is told. */
export function runStartSteps(
  steps: readonly StartStep[],
  onFailure: (step: string, error: unknown) => void,
): void {
  for (const [name, run] of steps) {
    try {
      run();
    } catch (error) {
      onFailure(name, error);
      return;
    }
  }
}
