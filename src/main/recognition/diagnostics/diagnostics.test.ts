import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { parseSttCredentials } from '#shared/recognition/credentials';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { isPrivate } from '../../files/testing/is-private';
import { AudioTrace, createAudioTrace } from './audio-trace';
import { createSttDebugSink, runtimeDiagnostic, SendDiagnostics } from './debug-log';

const LINE = String.raw`key=7 text="你好吗" next text="a\"b" bad text="\x"`;

test.each([
  ['1', false, [LINE]],
  ['1', true, ['key=7 text=<3 chars> next text=<3 chars> bad text=<2 chars>']],
  ['true', false, []],
])('with the switch at %j, installed %s, the log gets %j', (value, isPackaged, expected) => {
  const written: string[] = [];
  createSttDebugSink({ QUORVEL_STT_DEBUG: value }, isPackaged, (line) => written.push(line))?.(
    LINE,
  );
  expect(written).toEqual(expected);
});

test('the summary of credentials holds their settings, and no secret', () => {
  const credentials = parseSttCredentials({
    provider: 'a',
    expiresAt: 1_800_000_000,
    wsUrl: 'wss://a.test?secret',
    token: 'secret',
    model: 'fast',
    parameters: { sample_rate: 16_000, semantic_punctuation_enabled: 'secret' },
  });
  expect(JSON.stringify(runtimeDiagnostic(credentials))).toBe(
    '{"provider":"stream-a","revision":0,"sampleRate":16000,"semantic":null,"multiThreshold":null,' +
      '"maxSentenceSilenceMs":null,"preRollMs":500,"hangoverMs":900,"keepAliveMs":15000}',
  );
});

test('what a channel sends is told once a second', () => {
  const sends = new SendDiagnostics();
  expect([
    sends.record('me', 1600, false, 0),
    sends.record('interviewer', 1600, false, 1000),
    sends.record('me', 0, true, 1000),
    sends.record('me', 1600, false, 1999),
  ]).toEqual([
    null,
    null,
    { channel: 'me', t: 1000, pcmMs: 100, packets: 1, keepalives: 1, sinceLastSendMs: 1000 },
    null,
  ]);
});

test.each([
  [tmpdir(), true, false, true],
  [tmpdir(), true, true, false],
  [tmpdir(), false, false, false],
  ['traces', true, false, false],
])('a trace in %s, debugging %s, installed %s, is made: %s', (folder, debug, isPackaged, made) => {
  expect(createAudioTrace(folder, debug, new FakeClock(), isPackaged) !== undefined).toBe(made);
});

test('a trace keeps what fits, counts the rest, and is for its owner only', async () => {
  const parent = await mkdtemp(join(tmpdir(), 'trace-'));
  onTestFinished(() => rm(parent, { recursive: true }));
  const folder = join(parent, 'run');
  const trace = new AudioTrace(folder, new FakeClock(7), 3, 2);
  trace.event('asr', 'me', 'x'.repeat(5000));
  trace.audio('raw', 'me', Int16Array.of(1, 2));
  trace.audio('raw', 'me', Int16Array.of(3, 4), { sourceEpoch: 0, beginSample: 10, endSample: 12 });
  trace.event('vad', 'me', {});
  const written = trace.finish();
  trace.audio('sent', 'me', Int16Array.of(5));
  await Promise.all([written, trace.finish()]);

  expect(await readdir(folder)).toEqual(['raw-me.pcm', 'trace.json']);
  expect([...(await readFile(join(folder, 'raw-me.pcm')))]).toEqual([1, 0, 2, 0, 3, 0]);
  expect(JSON.parse(await readFile(join(folder, 'trace.json'), 'utf8'))).toMatchObject({
    streams: { 'raw-me': 3 },
    droppedRecords: 2,
    droppedSamples: 1,
    records: [{ atMs: 7 }, { value: { beginSample: 2, endSample: 3, origin: { endSample: 11 } } }],
  });
  expect(isPrivate(join(folder, 'raw-me.pcm'))).toBe(true);
});
