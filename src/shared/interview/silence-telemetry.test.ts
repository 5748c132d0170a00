/*
 * Runs the silence telemetry against a fake clock and changeable output readings, and compares the
 * full list of sent events. One test takes a silent meeting through its hint, its late sound and
 * its end; the other shows that an early sound and a question leave only the precheck event.
 */
import { expect, test } from 'vitest';
import type { LoopbackDiagSnapshot } from '#shared/audio/loopback-diagnostics';
import { createSilenceTelemetry } from '#shared/interview/silence-telemetry';
import { FakeClock } from '#shared/time/testing/fake-clock';

function meeting() {
  const clock = new FakeClock();
  const sent: unknown[] = [];
  const outputs: LoopbackDiagSnapshot = {
    supported: true,
    activeOutputs: 2,
    switchCount: 3,
    ownSoundCount: 4,
    otherSoundCount: 5,
    deviceInUseCount: 0,
    volume: 0.6,
    muted: false,
  };
  const telemetry = createSilenceTelemetry({
    clock,
    // An event is kept as one array with its name first, so that toEqual checks names, contents
    // and order together.
    track: (...event) => sent.push(event),
    // A copy is made at the call, so outputs changed later in a test don't alter a snapshot
    // already taken.
    readDiagnostics: async () => ({ ...outputs }),
  });
  const see = (seen: Partial<Parameters<typeof telemetry.observe>[0]>) =>
    telemetry.observe({
      interviewId: 'a',
      hint: undefined,
      soundCheck: undefined,
      soundAtMs: undefined,
      interviewElapsedMs: undefined,
      ...seen,
    });
  return { clock, sent, outputs, telemetry, see };
}

test('a silent meeting tells once what was shown, what was done and what the outputs did', async () => {
  const { clock, sent, outputs, telemetry, see } = meeting();
  see({ soundCheck: 'checking' });
  await clock.advance(3000);
  // The check ends without a sound, which sends heard: false, takes a first check at 3 s and
  // starts the polling.
  see({ soundCheck: 'waiting' });
  // One counter restarts and stays at zero, another restarts and counts again.
  Object.assign(outputs, { switchCount: 0, otherSoundCount: 2 });
  await clock.advance(87_000);
  // The hint comes at 90 s and moves the check there, hence "over-thirty-sec" below. Its
  // repetition must send nothing.
  see({ hint: 'no-sound' });
  see({ hint: 'no-sound' });
  telemetry.action('a', 'check');
  telemetry.action('a', 'check');
  // The check's snapshot was read before this, so the volume is still reported from 0.6 and not as
  // muted.
  Object.assign(outputs, { muted: true });
  await clock.advance(90_000);
  // The elapsed 105 s count as the first sound: 15 s after the hint, hence "ten-to-thirty-sec".
  see({ soundAtMs: 100_000, interviewElapsedMs: 105_000 });
  for (const _ of [1, 2])
    telemetry.end({ interviewId: 'a', questionCount: 0, systemSoundSeen: true });

  expect(sent).toEqual([
    ['interview.sound_precheck', { heard: false }],
    ['interview.silence_hint_shown', { where: 'card', kind: 'no-sound' }],
    ['interview.silence_hint_action', { action: 'check' }],
    [
      'interview.sound_diagnostics',
      {
        activeoutputs: 'two',
        switched: 'no',
        anydevicesound: 'yes',
        otherdevicehadsound: 'yes',
        exclusive: 'no',
        checkat: 'over-thirty-sec',
        firstsoundat: 'over-sixty-sec',
        volume: 'twenty-to-sixty',
        hinttoend: 'one-to-three-min',
        hintrecovered: 'yes',
        recoverytime: 'ten-to-thirty-sec',
      },
    ],
    [
      'interview.ended_without_questions',
      { duration: 'one-to-three-min', hadsystemsound: true, hintshown: true },
    ],
  ]);
  // A poll left running after the end would still wait on the clock.
  expect(clock.waiting).toBe(0);
});

test('a meeting that was heard and had questions says no more than that', () => {
  const { clock, sent, telemetry, see } = meeting();
  see({ soundCheck: 'checking' });
  see({ soundCheck: 'heard', soundAtMs: 1000 });
  expect(clock.waiting).toBe(0);
  telemetry.end({ interviewId: 'a', questionCount: 2, systemSoundSeen: true });
  expect(sent).toEqual([['interview.sound_precheck', { heard: true }]]);
});
