/*
 * Plays synthetic sound to a pair of channel pipelines in simulated time and checks what reaches
 * the sink and when. A call of until takes the rig up to a moment in ms, with the given sound on
 * each channel. The frames string numbers sent frames by 100 ms, so 6-31 is the audio from 600 to
 * 3200 ms, and told lists flag changes and keep-alives with their times. Several expected ends
 * follow from the windows of 512 samples, since a frame waits until its end is decided.
 */
import { expect, test, vi } from 'vitest';
import { tone } from '#shared/audio/testing/sounds';
import { noise, speech, twoChannels } from '../testing/two-channels';

test('without the model, a tone from 2.0 to 4.0 s is sent from 1.6 to 5.2 s', () => {
  const rig = twoChannels(() => ({ interviewerRate: 48_000, preserveUnclassifiedAudio: true }));
  rig.host.degraded = true;
  const sound = new Int16Array(7 * 48_000);
  sound.set(tone(440, 0.3, 2 * 48_000, 48_000), 2 * 48_000);
  for (let at = 0; at < sound.length; at += 480) rig.interviewer.push(sound.subarray(at, at + 480));

  // 3.6 s in frames of 100 ms make 36, and origins count at 16 kHz although the source runs at 48
  // kHz.
  expect(rig.sent).toHaveLength(36);
  expect(rig.sent[0]?.origin?.beginSample).toBe(1.6 * 16_000);
  expect(rig.sent[35]?.origin?.endSample).toBe(5.2 * 16_000);
});

test("the interviewer's words go out before they count as speech, and end as the server says", () => {
  const { interviewer, until, told, frames } = twoChannels();
  interviewer.setSpeechOffMs(600);
  until(1000);
  until(2000, { interviewer: speech() });
  until(19_000);
  expect(frames('interviewer')).toBe('6-31');
  expect(told).toEqual([
    '1200 interviewer lane on',
    '1280 interviewer edge on',
    '2340 interviewer lane off',
    '2640 interviewer edge off',
    '15200 me keep-alive',
    '18220 interviewer keep-alive',
  ]);
});

test('the model decides, not loudness', () => {
  const { until, frames } = twoChannels();
  until(2000, { interviewer: noise(0.3), me: speech(0.001) });
  // 2000 ms hold 62 whole windows, which reach sample 31744. Frame 18 ends at 30400 and may go,
  // while frame 19 ends at 32000 and still waits.
  expect([frames('interviewer'), frames('me')]).toEqual(['', '0-18']);
});

test('a model that goes away and comes back in the middle of speech costs no frame', () => {
  const { host, hooks, until, frames, told } = twoChannels();
  until(1000, { me: speech() });
  hooks.answers = false;
  until(1300, { me: speech() });
  host.degraded = true;
  until(2100, { me: speech() });
  host.degraded = false;
  hooks.answers = true;
  until(3000, { me: speech(0.001) });
  expect(frames('me')).toBe('0-28');
  expect(told).toEqual(['300 me lane on', '300 me edge on']);
});

test('a model that is late holds speech back for 2 s at most, and its late answers are skipped', () => {
  const { me, hooks, until, frames } = twoChannels();
  hooks.answers = false;
  until(3000, { me: speech() });
  // 30 windows reach sample 15360, past the end of frame 8 at 14400 but short of frame 9 at 16000.
  expect(frames('me')).toBe('0-8');
  // 93 windows were sent, and the first 30 are decided. The worker has dropped 10 of those.
  me.onVad(Array(20).fill(0), 10 * 512);
  expect(frames('me')).toBe('0-8');
  // These answer the remaining windows up to sample 47616, which covers frame 28 but not frame 29.
  me.onVad(Array(63).fill(0.9));
  expect([frames('me'), me.speechActive]).toEqual(['0-28', true]);
});

test('windows that the worker has dropped pass without a verdict, and the rest stays in step', () => {
  const { me, hooks, until, frames } = twoChannels();
  until(640, { me: speech() });
  hooks.answers = false;
  until(1600, { me: speech() });
  // 20 windows were answered by 640 ms. With 25 skipped and 5 answered that makes 50, which end at
  // sample 25600, just where frame 15 does.
  me.onVad(Array(5).fill(0.9), 25 * 512);
  expect([frames('me'), me.speechActive]).toEqual(['0-15', true]);
});

test('a new policy waits for the end of the utterance under way', () => {
  const { me, until, frames } = twoChannels();
  me.applyPolicy({ preRollMs: 0, hangoverMs: 0 });
  until(1000);
  until(2000, { me: speech() });
  me.applyPolicy({ preRollMs: 300, hangoverMs: 500 });
  until(4000);
  until(5000, { me: speech() });
  until(7000);
  // The utterances are alike, so the first policy would have sent 42-52 the second time. The new
  // one adds 3 frames before and 5 after.
  expect(frames('me')).toBe('12-22 39-57');
});

test('a reset hands on what was complete, ends the speech, and counts from 0', () => {
  const rig = twoChannels(() => ({ preserveUnclassifiedAudio: true }));
  rig.hooks.answers = false;
  rig.until(1060, { interviewer: speech() });
  rig.interviewer.resetSource(16_000);
  expect(rig.frames('interviewer')).toBe('0-10');
  // The tenth frame ended at 1000 ms, so 960 samples were left, and 640 zeros fill them up to a
  // frame.
  expect(rig.sent.at(-1)?.pcm.slice(960)).toEqual(new Int16Array(640));
  expect(rig.told.slice(2)).toEqual(['1060 interviewer lane off', '1060 interviewer edge off']);

  rig.hooks.answers = true;
  rig.until(1400, { interviewer: speech() });
  expect(rig.sent.slice(10, 12).map(({ origin }) => origin)).toEqual([
    { sourceEpoch: 0, beginSample: 16_000, endSample: 16_960, capturedEndMs: 1060 },
    { sourceEpoch: 1, beginSample: 0, endSample: 1600, capturedEndMs: 1160 },
  ]);
});

test('a sink that resets the source gets nothing more of the old one', () => {
  const { me, hooks, until, frames } = twoChannels();
  hooks.onSend = vi.fn().mockImplementationOnce(() => me.resetSource(16_000));
  until(1000);
  until(1400, { me: speech() });
  // The reset comes from within the send of frame 7, so the pre-roll behind it must be dropped.
  expect(frames('me')).toMatch(/^7( 1\d)?$/);
});

test('an observer that fails is dropped for good, and the audio goes on', () => {
  const onRawAudio = vi.fn(() => {
    throw new Error('disk full');
  });
  const { me, until, frames } = twoChannels(() => ({ onRawAudio }));
  until(100);
  me.resetSource(Number.NaN);
  until(1000, { interviewer: speech() });
  // Once for each channel, as a reset does not bring a failed observer back.
  expect(onRawAudio).toHaveBeenCalledTimes(2);
  expect(frames('interviewer')).toBe('0-8');
});
