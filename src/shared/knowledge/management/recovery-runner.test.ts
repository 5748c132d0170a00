import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import type { ManagementRecovery } from './client';
import type { ManagementReceipt } from './journal';
import { KnowledgeRecoveryRunner } from './recovery-runner';

/** A journal whose entries are named after what the server will say of them. */
function recoveryOf(...ids: string[]) {
  const clock = new FakeClock(0);
  const askedAt: number[] = [];
  const seen: string[] = [];
  const journal = new Set(ids);
  async function recoverOperation(id: string) {
    askedAt.push(clock.now());
    if (id === 'done' || id === 'queued') return { terminal: id === 'done' } as ManagementRecovery;
    throw new Error(`KNOWLEDGE_${id}`);
  }
  const runner = new KnowledgeRecoveryRunner({
    clock,
    onChange: ({ phase, items, error }) =>
      seen.push([phase, error ?? [], items.map(({ state }) => state)].flat().join(' ')),
    client: {
      recoverOperation,
      pendingOperations() {
        if (journal.has('damaged')) throw new Error('KNOWLEDGE_RECEIPT_INVALID');
        return [...journal].map((operationId) => ({ operationId }) as ManagementReceipt);
      },
      async acknowledgeOperation(id) {
        if (!(await recoverOperation(id)).terminal) throw new Error('KNOWLEDGE_OPERATION_PENDING');
        journal.delete(id);
      },
      dispose() {},
    },
  });
  return { runner, clock, askedAt, seen };
}

test.each([
  [[], 'DONE', []],
  [['done', 'HTTP_404', 'queued'], 'DONE COMPLETE UNKNOWN PENDING', [0, 2000, 4000]],
  [['done', 'HTTP_429', 'queued'], 'STOPPED RATE_LIMITED COMPLETE ERROR NOT_CHECKED', [0, 2000]],
  [['HTTP_500', 'done'], 'STOPPED REQUEST_FAILED ERROR NOT_CHECKED', [0]],
  [['SCOPE_CHANGED'], 'STOPPED SCOPE_CHANGED', [0]],
  [['damaged'], 'STOPPED JOURNAL', []],
])('one pass over %j ends as %s', async (ids, last, times) => {
  const { runner, clock, askedAt, seen } = recoveryOf(...ids);
  const passes = Promise.all([runner.run(), runner.run()]);
  await clock.advance(10_000);
  await passes;
  expect([seen.at(-1), askedAt]).toEqual([last, times]);
});

test('only a finished write is taken off, and not during a pass', async () => {
  const { runner, clock, askedAt, seen } = recoveryOf('done', 'queued');
  void runner.run();
  await expect(runner.acknowledge('done')).rejects.toThrow('KNOWLEDGE_RECOVERY_BUSY');
  await clock.advance(4000);
  await expect(runner.acknowledge('queued')).rejects.toThrow('KNOWLEDGE_OPERATION_PENDING');
  void runner.acknowledge('done');
  await clock.advance(4000);
  expect([seen.at(-1), askedAt]).toEqual(['DONE PENDING', [0, 2000, 4000, 6000, 8000]]);
});

test('disposing ends a wait at once, and nothing more is asked or told', async () => {
  const { runner, clock, askedAt, seen } = recoveryOf('done', 'queued');
  const pass = runner.run();
  await clock.advance(500);
  runner.dispose();
  await pass;
  expect([seen.at(-1), askedAt, clock.waiting]).toEqual(['CHECKING COMPLETE NOT_CHECKED', [0], 0]);
});
