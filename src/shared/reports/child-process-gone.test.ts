/*
 * Checks that a clean exit gives no report, that missing details read as "unknown", and that odd
 * ones are cut or left out.
 */
import { expect, test } from 'vitest';
import { childProcessGoneReport } from './child-process-gone';

test('a process that ended as it should is not reported, any other one is, in few words', () => {
  expect(childProcessGoneReport({ type: 'GPU', reason: 'clean-exit', exitCode: 0 })).toBeNull();
  expect(childProcessGoneReport({})?.message).toBe(
    'child-process-gone type=unknown reason=unknown',
  );
  // The name shrinks from 100 characters to 64, and a serviceName that is no text is left out.
  expect(
    childProcessGoneReport({
      type: 'Utility',
      reason: 'crashed',
      exitCode: 11,
      name: 'n'.repeat(100),
      serviceName: 7,
    }),
  ).toEqual({
    message: 'child-process-gone type=Utility reason=crashed',
    context: { type: 'Utility', reason: 'crashed', exitCode: 11, name: 'n'.repeat(64) },
  });
});
