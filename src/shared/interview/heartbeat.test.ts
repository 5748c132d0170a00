/*
 * Drives the heartbeat on a fake clock and compares the beats it sends, written as time, number
 * and state. `session` scripts the server's replies and pulses as a page would; the tests then
 * pause, resume, lose replies or sleep, and read the log. Many drop the first entries, which are
 * just the way into the situation.
 */
import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { ActivityHeartbeat, type HeartbeatResult } from './heartbeat';

type Reply = HeartbeatResult | 'lost' | Promise<HeartbeatResult>;
/**
 * Never settles, so a beat that gets it ends by the 5 s timeout or by being called off.
 */
const NEVER = new Promise<HeartbeatResult>(() => {});

/** A heartbeat that is pulsed every second, with the server's next replies. */
function session(...replies: Reply[]) {
  const clock = new FakeClock(0);
  const beats: string[] = [];
  const signals: AbortSignal[] = [];
  const expiries: unknown[][] = [];
  let paused = false;
  const heartbeat = new ActivityHeartbeat(
    async (sequence, isPaused, signal, edge) => {
      const state = `${isPaused ? 'paused' : 'active'}${edge ? ' edge' : ''}`;
      beats.push(`${clock.now() / 1000}s #${sequence} ${state}`);
      signals.push(signal);
      // Once the script runs out, the server acknowledges without further remarks.
      const reply = replies.shift() ?? {};
      if (reply === 'lost') throw new Error('Heartbeat unavailable');
      return reply;
    },
    (...why) => expiries.push(why),
    clock,
  );
  heartbeat.pulse(false);
  return {
    heartbeat,
    beats,
    signals,
    expiries,
    async pass(seconds: number) {
      for (let second = 0; second < seconds; second++) {
        await clock.advance(1000);
        heartbeat.pulse(paused);
      }
      // A reply is handled after the pulse has returned. This gives the last one a turn before the
      // test looks at the log.
      await clock.advance(0);
    },
    pause() {
      paused = true;
      heartbeat.pulse(true);
    },
    resume() {
      paused = false;
      // Not awaited: within 3 s of the last switch it sleeps on the fake clock, which moves on
      // only when the test calls `pass`, so waiting here would hang.
      void heartbeat.beatNow(false, { edge: true });
    },
  };
}

// The reply 100 makes the next number 101. The limit itself, 2 ** 31 - 1, is ignored because its
// successor wouldn't fit, and 7 is lower than the 102 already used, so counting just goes on.
test('beats come every 15 s and go on from a higher number of the server that still fits', async () => {
  const { beats, pass } = session({ sequence: 100 }, { sequence: 2 ** 31 - 1 }, { sequence: 7 });
  await pass(45);
  expect(beats).toEqual(['0s #1 active', '15s #101 active', '30s #102 active', '45s #103 active']);
});

test('switches are told at once, but at least 3 s apart', async () => {
  const { beats, pass, pause, resume } = session();
  await pass(2);
  pause();
  await pass(1);
  resume();
  await pass(3);
  pause();
  await pass(3);
  expect(beats.slice(1)).toEqual(['2s #2 paused edge', '5s #3 active edge', '8s #4 paused edge']);
});

// The resume at 3 s has to wait until 5 s, and the pause at 4 s outdates it. The beat at 5 s has
// no edge mark, since the server has already acknowledged a pause: for it nothing has switched.
test('a resume that is taken back while it waits is never sent', async () => {
  const { beats, pass, pause, resume } = session();
  await pass(2);
  pause();
  await pass(1);
  resume();
  await pass(1);
  pause();
  await pass(5);
  expect(beats.slice(1)).toEqual(['2s #2 paused edge', '5s #3 paused']);
});

test('a server that refuses the edge mark gets the beat again without it, and never another', async () => {
  const { beats, pass, pause, resume } = session({}, { edgeRejected: true });
  await pass(1);
  pause();
  await pass(4);
  resume();
  await pass(1);
  expect(beats.slice(1)).toEqual(['1s #2 paused edge', '1s #3 paused', '5s #4 active']);
});

test.each<[string, Reply]>([
  ['fails', 'lost'],
  ['gets no answer', NEVER],
])('a beat that %s is followed by a paused one, then by the real state', async (_how, reply) => {
  const { beats, pass } = session(reply);
  await pass(30);
  expect(beats).toEqual(['0s #1 active', '15s #2 paused', '30s #3 active']);
});

// Both calls wait for the first beat, which times out at 5 s and leaves a gap. The first call
// closes it with a paused beat before its own; the second finds it closed and sends one beat.
test('immediate beats take turns, and close an open gap first', async () => {
  const { heartbeat, beats, signals, pass } = session(NEVER);
  void heartbeat.beatNow(false);
  void heartbeat.beatNow(false);
  await pass(6);
  expect(signals[0]?.aborted).toBe(true);
  expect(beats.slice(1)).toEqual(['5s #2 paused', '5s #3 active', '5s #4 active']);
});

// The pause at 1 s is lost and the resume still waits for 4 s, so the beats at 2 s come from
// `correct`. The second call waits for the first one's beat and sends its own only if that one got
// lost.
test.each<[string, Reply[], string[]]>([
  ['is told once, however many ask for it', [], ['2s #3 active']],
  ['is told again when the beat is lost', ['lost'], ['2s #3 active', '2s #4 active']],
])('a server that believes in a pause %s', async (_how, replies, expected) => {
  const { heartbeat, beats, pass, pause, resume } = session({}, 'lost', ...replies);
  await pass(1);
  pause();
  await pass(1);
  resume();
  void heartbeat.correct();
  void heartbeat.correct();
  await pass(1);
  expect(beats.slice(2)).toEqual(expected);
});

test('after a sleep the old beat is called off and a paused one goes at once', async () => {
  const { heartbeat, beats, signals, pass } = session(NEVER);
  await pass(1);
  heartbeat.wake();
  heartbeat.pulse(false);
  expect(signals[0]?.aborted).toBe(true);
  await pass(15);
  expect(beats.slice(1)).toEqual(['1s #2 paused', '16s #3 active']);
});

// The rows with two flags fix the ranking: a refused login goes before the end, and an unsupported
// session stops without telling anybody. Expiry calls back with no arguments, hence the empty
// inner list.
test.each<[HeartbeatResult, unknown[][]]>([
  [{ unauthorized: true, ended: true }, [['unauthorized']]],
  [{ takenOver: { byDeviceClass: 'web' } }, [['taken-over', { byDeviceClass: 'web' }]]],
  [{ unsupported: true, ended: true }, []],
  [{ ended: true }, [['ended']]],
  [{ expired: true }, [[]]],
])('%j is the last beat', async (reply, expected) => {
  const { heartbeat, beats, expiries, pass } = session(reply);
  await pass(30);
  await heartbeat.beatNow(false);
  expect({ beats: beats.length, expiries }).toEqual({ beats: 1, expiries: expected });
});

test('a reply that comes after the stop counts for nothing', async () => {
  const { heartbeat, expiries, pass } = session({ ended: true });
  heartbeat.stop();
  await pass(1);
  expect(expiries).toEqual([]);
});
