import { expect, test, vi } from 'vitest';
import type { InflightQa, QaSavePayload } from '#shared/questions/qa-save';
import { raw } from '../../../stand-ins/server/replies';
import { liveInterview } from '../knowledge/testing/live-interview';
import { systemClock } from '../time/system-clock';
import { InflightSaver } from './inflight-saver';

vi.mock('electron', () => ({}));

const SAVE = 'POST /interviews/{id}/qa';
const rounds = [3, 1, 2].map(
  (roundNum): InflightQa => ({ roundNum, question: '问', answer: '答', sourceType: 'voice' }),
);

/** An interview whose capture has stopped for its end. */
async function ending(options?: { withKnowledge: boolean }) {
  const run = await liveInterview(options);
  run.live.stop({ keepQASaveAuth: true });
  const saver = new InflightSaver({ ...run.road, clock: systemClock });
  const posted = () =>
    run.requests().map(({ body, status }) => `${(body as QaSavePayload).roundNumber}: ${status}`);
  const refuseSecondRound = (...statuses: number[]) => {
    run.server.steer.next(SAVE).work();
    for (const status of statuses) run.server.steer.next(SAVE).refuse(status);
  };
  return { ...run, save: () => saver.save(rounds), posted, refuseSecondRound };
}

test.each([503, 401, 408, 429])(
  'the first round that fails twice with %i holds the end back, and the rest are left to the window',
  async (status) => {
    const { save, posted, refuseSecondRound } = await ending();
    refuseSecondRound(status, status);
    await expect(save()).rejects.toThrow('QA_SAVE_PENDING');
    expect(posted()).toEqual(['1: 200', `2: ${status}`, `2: ${status}`]);
  },
);

test('a round that is refused for good is logged and passed over', async () => {
  const { save, posted, refuseSecondRound } = await ending();
  refuseSecondRound(400, 400);
  await save();
  expect(posted()).toEqual(['1: 200', '2: 400', '2: 400', '3: 200']);
  expect(vi.mocked(console.error).mock.lastCall?.[0]).toContain('round 2 passed over');
});

test.each([200, 405, 511, 566])(
  'a round that a firewall answers with a page and %i is given back, unless another holds the end up',
  async (status) => {
    const { save, server } = await ending();
    const saves = () => server.steer.next(SAVE);
    const keepBack = () => {
      for (let time = 0; time < 2; time++) saves().answer(raw('text/html', '<html>', { status }));
    };
    keepBack();
    for (let time = 0; time < 2; time++) saves().refuse(500);
    await expect(save()).rejects.toThrow('QA_SAVE_PENDING');
    keepBack();
    expect(await save()).toEqual([1]);
  },
);

test('a silent network holds the end up for 15 s', async () => {
  const { save, posted, server, clock } = await ending();
  server.steer.next(SAVE).work();
  server.steer.next(SAVE).staySilent();
  const saving = expect(save()).rejects.toThrow('QA_SAVE_PENDING');
  await vi.waitFor(() => expect(posted()).toHaveLength(2));
  await clock.advance(15_000);
  await saving;
  expect(posted().map((line) => line.split(':')[0])).toEqual(['1', '2']);
});

test('nothing more is posted once the login is given up', async () => {
  const { save, posted, live } = await ending();
  const saving = save();
  live.dropLogin();
  await expect(saving).rejects.toThrow('QA_SAVE_PENDING');
  await expect(save()).rejects.toThrow('QA_SAVE_PENDING');
  expect(posted()).toEqual(['1: 200']);
});

test('an interview with knowledge has nothing to save', async () => {
  const { save, posted } = await ending({ withKnowledge: true });
  await save();
  expect(posted()).toEqual([]);
});
