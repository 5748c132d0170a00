/*
 * Tests `InferenceWorker` with played models instead of real ones. `startWorker` initialises a
 * worker and returns `send`, which hands over a batch of messages at once and gives the answers as
 * short strings in the order in which they were sent. The numbers that the fake speech model finds
 * in its state, kept in `remembered`, show when a channel's memory began anew.
 */
import { setImmediate } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { WorkerToHostMessage } from '../protocol';
import { InferenceWorker } from './inference-worker';
import type { Models } from './models';

/**
 * As the last sample of a window, this makes the speech model throw.
 */
const FAILS = 9;

/** Its speech model takes a window's samples for the probability, and counts windows in its state. */
async function startWorker(played: Partial<Models> = {}, beforeReady: object[] = []) {
  const sent: WorkerToHostMessage[] = [];
  const remembered: number[] = [];
  const models: Models = {
    // A new memory's state is all zeros, so the first window after a fresh start finds 0, the next
    // one 1, and so on.
    async speech(input, [windows = 0]) {
      const prob = input.at(-1) ?? 0;
      if (prob === FAILS) throw new Error('no');
      remembered.push(windows);
      return { prob, state: Float32Array.of(windows + 1) };
    },
    // Silence is expected to give features of -1.5 throughout. Both results lie outside 0 to 1, so
    // the answers `turn 1` and `turn 0` also show that the worker clamps.
    endOfTurn: async (features) => (features.some((value) => value !== -1.5) ? 1.7 : -0.2),
    ...played,
  };
  const load = vi.fn(async () => models);
  const worker = new InferenceWorker({
    send: (message) => sent.push(message),
    load,
    letMessagesIn: async () => {},
    now: () => 0,
  });
  /** All arrive while the first is being served. Gives the answers. */
  async function send(...messages: object[]): Promise<string[]> {
    remembered.length = 0;
    for (const message of messages) worker.handle(message);
    // The played models and `letMessagesIn` need nothing but microtasks, and those have all run
    // before an immediate fires.
    await setImmediate();
    return sent.splice(0).map(describe);
  }
  const init = { t: 'init', modelsDir: '/models', channels: ['interviewer', 'me'] };
  // The second `init` has to be ignored, since the first has already left the `waiting` state.
  const atStart = await send(init, init, ...beforeReady);
  return { send, remembered, atStart, load };
}

function describe(message: WorkerToHostMessage): string {
  if (message.t === 'error') return message.message;
  if (message.t === 'turn') return `turn ${message.p}`;
  if (message.t === 'ready') return 'ready';
  return `${message.ch} ${message.seq}${message.dropped ? ` dropped ${message.dropped}` : ''}`;
}

const frame = (ch: string, seq: number, prob = 0.9, windows = 1) => ({
  t: 'frame',
  ch,
  seq,
  pcm: new Float32Array(512 * windows).fill(prob),
});
const turn = (ch: string) => ({ t: 'turn', ch, reqId: 1 });

test('before it is ready, frames are lost and ends of turn wait', async () => {
  const { atStart, load } = await startWorker({}, [frame('me', 1), turn('me')]);
  // The frame finds no channel yet and is lost. The turn stays queued and is judged on an empty
  // ring, hence 0.
  expect(atStart).toEqual(['ready', 'turn 0']);
  expect(load).toHaveBeenCalledOnce();
});

test('a model that fails is told, in the warm-up and afterwards', async () => {
  const { atStart, send } = await startWorker({ endOfTurn: () => Promise.reject('no') });
  expect(atStart).toEqual(['warm-up failed', 'ready']);
  expect(await send(turn('me'), frame('me', 1))).toEqual(['turn failed: no', 'me 1']);
});

test('an end of turn overtakes the frames, and the channels take turns', async () => {
  const { send } = await startWorker();
  const frames = [frame('me', 1), frame('me', 2), frame('me', 3), frame('interviewer', 1)];
  // `me 1` is under way before the rest arrives. Serving it moves `me` behind `interviewer`, so
  // the interviewer's frame comes before `me 2`.
  expect(await send(...frames, turn('me'))).toEqual([
    'me 1',
    'turn 1',
    'interviewer 1',
    'me 2',
    'me 3',
  ]);
});

test('beyond 2 s of backlog the oldest frames go, and the model begins anew', async () => {
  const { send, remembered } = await startWorker();
  // The third frame has 80 × 512 = 40960 samples and exceeds the limit by itself, but the newest
  // frame is never dropped. Only `me 2` goes, and its 512 samples are reported with `me 1`, which
  // is still being analysed.
  const answers = await send(frame('me', 1), frame('me', 2), frame('me', 3, 0.9, 80));
  expect(answers).toEqual(['me 1 dropped 512', 'me 3']);
  expect(remembered.slice(0, 3)).toEqual([0, 0, 1]);
});

test('a frame that fails counts as dropped, so that the channel stays in step', async () => {
  const { send } = await startWorker();
  // The first of two windows fails, yet the whole frame counts: 2 × 512 = 1024.
  expect(await send(frame('me', 1, FAILS, 2), frame('me', 2))).toEqual([
    'vad failed: Error: no',
    'me 2 dropped 1024',
  ]);
});

test('a reset forgets the audio, the backlog, and what a batch under way goes on to learn', async () => {
  const { send, remembered } = await startWorker();
  const reset = { t: 'reset', ch: 'me' };
  expect(await send(frame('me', 1, 0.9, 2), frame('me', 2), reset, turn('me'))).toEqual([
    'me 1',
    'turn 0',
  ]);
  await send(frame('me', 3));
  // `me 1` went on with the memory it began with, so `me 3` finds a new one.
  expect(remembered).toEqual([0]);
  // The failure is booked on the backlog from before the reset. The exact string `me 5` shows that
  // no dropped samples leak into the new one.
  expect(await send(frame('me', 4, FAILS), reset, frame('me', 5))).toContain('me 5');
});

test('only a soft interviewer is raised for the speech model, and no long pause after loud words', async () => {
  const heard: number[] = [];
  const { send } = await startWorker({
    async speech(input, state) {
      heard.push(Number(input.at(-1)?.toFixed(4)));
      return { prob: 0, state };
    },
  });
  // Removes what the warm-up let the model hear.
  heard.length = 0;
  for (const level of [0.001, 0.01, 0.5]) await send(frame('interviewer', 1, level));
  await send(frame('interviewer', 1, 0.001, 470));
  await send(frame('me', 1, 0.001));
  // 0.001 would need a gain of 20 and gets the limit of 16; 0.01 gets 2, and 0.5 gets none. Over
  // the next 470 windows the loudest sound fades from 0.5 to about 0.048, still above 0.02, so the
  // gain stays 1. The last 0.001 comes from `me`, whose limit is 1.
  expect(heard).toEqual([0.016, 0.02, 0.5, ...Array(471).fill(0.001)]);
});

test.each([
  [0.2, 0],
  [0.36, 63],
])('after 63 windows of %d the model remembers %i', async (prob, windows) => {
  const { send, remembered } = await startWorker();
  await send(frame('me', 1, prob, 64));
  // 62 windows are 31744 samples, just short of two seconds, and 63 are 32256. So the 63rd window
  // still finds 62, and the 64th finds 0 if all before it were quiet.
  expect(remembered.slice(62)).toEqual([62, windows]);
});
