import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { InferenceHost, type InferenceHostOptions } from './host';
import type { HostToWorkerMessage } from './protocol';
import { runSttSelftest } from './selftest';

class PlayedWorker {
  readonly got: HostToWorkerMessage[] = [];
  killed = false;
  say: (message: unknown) => void = () => {};
  exit: (code: number | undefined) => void = () => {};
  post = (message: HostToWorkerMessage) => void this.got.push(message);
  onMessage = (listener: typeof this.say) => Object.assign(this, { say: listener });
  onExit = (listener: typeof this.exit) => Object.assign(this, { exit: listener });
  kill = () => Object.assign(this, { killed: true });
  becomeReady = () => this.say({ t: 'ready', loadMs: 40, backend: 'wasm' });
  answer = (ch: string, seq: number, more = {}) =>
    this.say({ t: 'vad', ch, seq, probs: Float32Array.of(0.5), ...more });

  get frames(): string[] {
    return this.got.flatMap((m) => (m.t === 'frame' ? `${m.ch} ${m.seq}: ${m.pcm.length}` : []));
  }
}

function world(options: Partial<InferenceHostOptions> = {}) {
  const clock = new FakeClock(0);
  const workers: PlayedWorker[] = [];
  const warnings: string[] = [];
  const heard: string[] = [];
  const ground = {
    modelsDir: '/models',
    clock,
    preflight: () => undefined,
    spawn: () => workers[workers.push(new PlayedWorker()) - 1] as PlayedWorker,
  };
  const host = new InferenceHost({
    ...ground,
    log: (level, text) => level === 'warn' && warnings.push(text),
    onVad: (ch, _, dropped) => heard.push(`${ch} ${dropped}`),
    ...options,
  });
  const worker = () => workers.at(-1) as PlayedWorker;
  const delays = () => warnings.flatMap((text) => /restart in (\d+)/.exec(text)?.[1] ?? []).join();
  async function start() {
    const warm = host.warmUp();
    worker().becomeReady();
    await warm;
  }
  return { ground, clock, host, workers, worker, warnings, heard, delays, start };
}

test('only whole windows cross, and only while a worker is ready', async () => {
  const { host, clock, worker, workers, start } = world();
  host.pushFrame('me', new Float32Array(1000));
  expect([host.degraded, workers.length]).toEqual([true, 0]);
  await start();
  for (const samples of [300, 300, 1024]) host.pushFrame('me', new Float32Array(samples));
  expect(worker().frames).toEqual(['me 1: 512', 'me 2: 1024']);

  worker().exit(9);
  await clock.advance(500);
  worker().becomeReady();
  for (const samples of [511, 1]) host.pushFrame('me', new Float32Array(samples));
  expect(worker().frames).toEqual(['me 1: 512']);
});

test('answers from before a reset, or from a lost worker, are not passed on', async () => {
  const { host, clock, worker, heard, start } = world();
  await start();
  const first = worker();
  for (const ch of ['me', 'interviewer'] as const) host.pushFrame(ch, new Float32Array(600));
  host.reset('me');
  host.pushFrame('me', new Float32Array(500));
  first.answer('me', 1);
  first.answer('interviewer', 1, { dropped: 512 });
  expect(first.frames).toHaveLength(2);

  first.exit(1);
  await clock.advance(500);
  worker().becomeReady();
  first.answer('me', 5);
  first.exit(1);
  expect([heard, host.degraded]).toEqual([['interviewer 512'], false]);
});

test('an end of turn is answered, or nothing comes of it: refused, late, or lost', async () => {
  const { host, clock, worker, start } = world();
  const asked = [host.turnProb('me')];
  await start();
  asked.push(host.turnProb('me'), host.turnProb('me'), host.turnProb('me'));
  worker().say({ t: 'turn', ch: 'me', reqId: 1, p: 0.8, ms: 1 });
  worker().say({ t: 'error', message: 'turn failed: no', reqId: 2 });
  await clock.advance(800);
  worker().say({ t: 'turn', ch: 'me', reqId: 3, p: 0.8, ms: 1 });
  asked.push(host.turnProb('me'));
  worker().exit(1);
  expect(await Promise.all(asked)).toEqual([null, 0.8, null, null, null]);
});

test('after five failed starts it gives up', async () => {
  const { host, clock, worker, workers, delays } = world();
  const first = expect(host.warmUp()).rejects.toThrow('stt-inference init timeout (60000ms)');
  await clock.advance(60_500);
  await first;
  for (let failure = 2; failure <= 5; failure++) {
    worker().say({ t: 'error', message: 'init failed: bad file' });
    await clock.advance(4000);
  }
  expect(delays()).toBe('500,1000,2000,4000');
  expect(workers.map(({ killed }) => killed)).toEqual(Array(5).fill(true));
  expect(clock.waiting).toBe(0);
  await expect(host.warmUp()).rejects.toThrow(
    'giving up after 5 init failures: init failed: bad file',
  );
});

test('a worker that keeps dying is restarted without end, and sooner after a long life', async () => {
  const { clock, worker, delays, start } = world();
  await start();
  for (const lifeMs of [3000, 3000, 3000, 3000, 3000, 3000, 12_000]) {
    await clock.advance(lifeMs);
    worker().exit(undefined);
    await clock.advance(4000);
    worker().becomeReady();
  }
  expect(delays()).toBe('500,1000,2000,4000,4000,4000,500');
});

test('a worker that cannot be posted to is lost, and a listener that fails is not', async () => {
  const onVad = () => {
    throw new Error('no');
  };
  const { host, worker, warnings, start } = world({ onVad });
  await start();
  worker().answer('me', 1);
  worker().post = onVad;
  expect(await host.turnProb('me')).toBeNull();
  expect(warnings).toEqual([
    'onVad threw: Error: no',
    'post failed: Error: no',
    'degraded: worker post failed: Error: no; restart in 500ms',
  ]);
});

test('disposal fails those who wait and gives everything back', async () => {
  const { host, clock, worker } = world();
  const warm = host.warmUp();
  host.dispose();
  await expect(warm).rejects.toThrow('disposed');
  await expect(host.warmUp()).rejects.toThrow('disposed');
  expect([worker().killed, clock.waiting]).toEqual([true, 0]);
});

test('the self-test tells its own time limit when a worker never answers', async () => {
  const { ground, clock, worker } = world();
  const result = runSttSelftest(ground);
  await clock.advance(60_000);
  expect(await result).toMatchObject({ ok: false, error: 'timeout after 60000ms' });
  expect(worker().killed).toBe(true);
});
