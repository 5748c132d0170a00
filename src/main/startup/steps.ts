/** One thing that starting does, under the name that a report of its failure carries. */
export type StartStep = readonly [name: string, run: () => unknown];

type OnFailure = (step: string, error: unknown) => void;

/** Runs the steps in their order; the first that fails ends the row and is told. True when none did. */
export function runStartSteps(steps: readonly StartStep[], onFailure: OnFailure): boolean {
  for (const [name, run] of steps) {
    try {
      run();
    } catch (error) {
      onFailure(name, error);
      return false;
    }
  }
  return true;
}

/** Begins every step in its order, waiting for none. Each failure is told, whenever it comes. */
export function runLaterSteps(steps: readonly StartStep[], onFailure: OnFailure): void {
  for (const [name, run] of steps) {
    new Promise((resolve) => resolve(run())).catch((error: unknown) => onFailure(name, error));
  }
}
