import { readFileSync } from 'node:fs';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

const listens = ({ moduleId }: TestSpecification): boolean =>
  readFileSync(moduleId, 'utf8').includes('listens: true');

/**
 * Tests that listen to a recording take as long as it plays, and need little of the processor but
 * need it on time. So they go first and side by side: none is left to hold up the end, and few meet
 * a test that keeps the machine busy.
 */
export class ListenersFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    return [...sorted.filter(listens), ...sorted.filter((file) => !listens(file))];
  }
}
