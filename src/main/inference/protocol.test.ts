/*
 * Pins down what the two message parsers accept: a good message comes back equal, without unknown
 * fields, and a bad one gives undefined instead of an exception.
 */
import { expect, test } from 'vitest';
import { parseHostToWorker, parseWorkerToHost } from './protocol';

/**
 * 512 samples are whole windows and pass; 513 leave one over and don't.
 */
const frame = { t: 'frame', ch: 'me', seq: 0, pcm: new Float32Array(512) };
const init = { t: 'init', modelsDir: '/models', channels: ['me'] };
const turn = { t: 'turn', ch: 'me', reqId: 0, p: 1, ms: 3 };
const vad = { t: 'vad', ch: 'me', seq: 1, probs: new Float32Array(), dropped: 0 };

test('a message is read to its own fields, and its samples are not copied', () => {
  expect(parseHostToWorker({ ...init, more: 1 })).toStrictEqual(init);
  expect(parseWorkerToHost(turn)).toStrictEqual(turn);
  expect(parseWorkerToHost(vad)).toStrictEqual(vad);
  const read = parseHostToWorker(frame);
  // toBe compares identity, so a parser that copied the samples would fail here.
  expect(read?.t === 'frame' && read.pcm).toBe(frame.pcm);
});

test.each([
  null,
  { t: 'port' },
  { ...frame, pcm: new Float32Array() },
  { ...frame, pcm: new Float32Array(513) },
  { ...frame, pcm: [...frame.pcm] },
  { ...frame, seq: 1.5 },
  { ...init, channels: [] },
  { ...init, channels: ['speaker'] },
  { ...init, modelsDir: '' },
])('the worker ignores message %#', (raw) => {
  expect(parseHostToWorker(raw)).toBeUndefined();
});

// The first entry is a good message, but for the other direction. NaN fails the range of p because
// no comparison with it holds.
test.each([
  init,
  { t: 'ready', loadMs: 1, backend: 'gpu' },
  { t: 'ready', loadMs: -1, backend: 'wasm' },
  { ...turn, p: 1.01 },
  { ...turn, p: Number.NaN },
  { ...turn, ms: undefined },
  { t: 'error', message: 'no', reqId: '7' },
])('the core ignores message %#', (raw) => {
  expect(parseWorkerToHost(raw)).toBeUndefined();
});
