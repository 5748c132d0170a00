/*
 * Runs the recovery runner against a fake clock and a client whose answers follow from the
 * operation ids. The tests compare the last published snapshot and the times of the requests,
 * which shows both the result of a pass and its spacing of two seconds.
 */
import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import type { KnowledgeManagementClient } from './client';
import type { ManagementReceipt } from './journal';
import { KnowledgeRecoveryRunner } from './recovery-runner';

/**
 * The runner ignores the content of a successful reply, so an empty object will do.
 */
const DONE = {} as Awaited<ReturnType<KnowledgeManagementClient['recoverOperation']>>;

/** A journal whose entries are named after what the server will say of them. */
function recoveryOf(...ids: string[]) {
  const clock = new FakeClock(0);
  const askedAt: number[] = [];
  const seen: string[] = [];
  const journal = new Map(ids.map((id) => [id, { operationId: id } as ManagementReceipt]));
  const runner = new KnowledgeRecoveryRunner({
    clock,
    // Flattens a snapshot to its phase, its error if there is one, and the states of its items, as
    // in `STOPPED RATE_LIMITED ERROR NOT_CHECKED`.
    onChange: ({ phase, items, error }) =>
      seen.push([phase, error ?? [], items.map(({ state }) => state)].flat().join(' ')),
    client: {
      async recoverOperation({ operationId: id }) {
        askedAt.push(clock.now());
        // The id becomes the error code: `HTTP_429` fails as `KNOWLEDGE_HTTP_429`.
        if (id !== 'done') throw new Error(`KNOWLEDGE_${id}`);
        return DONE;
      },
      pendingOperations() {
        if (journal.has('damaged')) throw new Error('KNOWLEDGE_RECEIPT_INVALID');
        return [...journal.values()];
      },
      forgetOperation: ({ operationId }) => void journal.delete(operationId),
      dispose() {},
    },
  });
  return { runner, clock, askedAt, seen, journal };
}

// Unknown and pending writes let the pass go on; other failures end it. In the third row `done`
// leaves the list at 0, the 429 comes at 2000, and `done too` stays unchecked.
test.each([
  [[], 'DONE', []],
  [['done', 'OPERATION_UNKNOWN', 'OPERATION_PENDING'], 'DONE UNKNOWN PENDING', [0, 2000, 4000]],
  [['done', 'HTTP_429', 'done too'], 'STOPPED RATE_LIMITED ERROR NOT_CHECKED', [0, 2000]],
  [['HTTP_500', 'done'], 'STOPPED REQUEST_FAILED ERROR NOT_CHECKED', [0]],
  [['SCOPE_CHANGED'], 'STOPPED SCOPE_CHANGED', [0]],
  [['damaged'], 'STOPPED JOURNAL', []],
])('one pass over %j ends as %s', async (ids, last, times) => {
  const { runner, clock, askedAt, seen } = recoveryOf(...ids);
  // The second call joins the pass under way, so no write is asked about twice.
  const passes = Promise.all([runner.run(), runner.run()]);
  await clock.advance(10_000);
  await passes;
  expect([seen.at(-1), askedAt]).toEqual([last, times]);
});

test('what the server doesn’t know is taken off by hand, and not during a pass', async () => {
  const { runner, clock, askedAt, seen, journal } = recoveryOf('OPERATION_UNKNOWN', 'done');
  // Has to be the object from the journal itself, since `forget` finds the list item by identity.
  const [unknown] = [...journal.values()] as [ManagementReceipt];
  const pass = runner.run();
  // `run` publishes `CHECKING` before it returns, so this is refused without any time passing.
  expect(() => runner.forget(unknown)).toThrow('KNOWLEDGE_RECOVERY_BUSY');
  await clock.advance(2000);
  await pass;
  runner.forget(unknown);
  expect([seen.at(-1), askedAt, journal.has('OPERATION_UNKNOWN')]).toEqual([
    'DONE',
    [0, 2000],
    false,
  ]);
});

test('a write that fails during a pass is asked about at its end', async () => {
  const { runner, clock, askedAt, seen, journal } = recoveryOf('OPERATION_UNKNOWN', 'done');
  const pass = runner.run();
  await clock.advance(1000);
  journal.set('OPERATION_PENDING', { operationId: 'OPERATION_PENDING' } as ManagementReceipt);
  // Adds the new entry to the end of the running list. Its turn comes at 4000, after the request
  // at 2000.
  void runner.run();
  await clock.advance(3000);
  await pass;
  expect([seen.at(-1), askedAt]).toEqual(['DONE UNKNOWN PENDING', [0, 2000, 4000]]);
});

test('disposing ends a wait at once, and nothing more is asked or told', async () => {
  const { runner, clock, askedAt, seen } = recoveryOf('done', 'done too');
  const pass = runner.run();
  await clock.advance(500);
  // Falls into the wait between 0 and 2000. The timer is cleared and the wait resolved, so `pass`
  // settles without the clock moving on, and the last snapshot stays the one from before.
  runner.dispose();
  await pass;
  expect([seen.at(-1), askedAt, clock.waiting]).toEqual(['CHECKING NOT_CHECKED', [0], 0]);
});
