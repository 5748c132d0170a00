/*
 * Leaves a practice while its microphone is still opening and starts an interview right after, to
 * show that the late opening doesn't touch the interview's capture, login or report.
 */
import { expect, test, vi } from 'vitest';
import { sleep } from '#shared/time/clock';
import { INTERVIEW_ID, playedComputer } from '../audio/testing/played-computer';
import { PracticeMicrophone } from './microphone';
import { SESSION } from './testing/played-server';

vi.mock('electron', () => ({}));

/** A computer whose first microphone takes five seconds to open, as a radio headset may. */
function slowComputer() {
  const computer = playedComputer();
  const { clock, system, pipeline, live, usage, captures } = computer;
  system.module = (capture) => {
    // The interview's capture comes second and opens without the delay.
    if (captures.length > 1) return capture;
    const open = capture.startInputCapture.bind(capture);
    return Object.assign(capture, {
      startInputCapture: (...device: Parameters<typeof open>) =>
        sleep(clock, 5000).then(() => open(...device)),
    });
  };
  const microphone = new PracticeMicrophone(
    {
      setAudioContext: (...context) => live.set(...context),
      startAudioPipeline: (config) => pipeline.start(config),
      stopAudioPipeline: () => pipeline.stop(),
      lastCaptureErrorCode: () => pipeline.state.lastCaptureError?.code,
      prepareSttReport: (sessionId) => usage.prepareReport(sessionId),
      setPracticeListening() {},
      requestPracticeTurnProb: async () => null,
    },
    clock,
    () => {},
  );
  return { ...computer, microphone };
}

// The three moments lie before the 5000 ms at which the device opens; 4999 is the last millisecond
// before it.
test.each([0, 1000, 4999])(
  'a practice left %d ms into the opening of its microphone leaves the interview after it alone',
  async (leftAfterMs) => {
    const { microphone, pipeline, clock, live, sendReport } = slowComputer();
    const opening = microphone.open({ sessionId: SESSION, ownerId: '', token: 'practice' });
    await clock.advance(leftAfterMs);
    await microphone.close();
    expect(sendReport.mock.lastCall?.[0]).toMatchObject({ interviewId: SESSION });

    live.set('interview', INTERVIEW_ID);
    expect(await pipeline.start()).toBe(true);
    // The practice's device finishes opening within this time, while the interview is already
    // running.
    await clock.advance(10_000);
    expect(await opening).toMatchObject({ ok: false });
    expect(pipeline.state).toMatchObject({ running: true, mode: 'stt', lastCaptureError: null });
    // `close` has sent the one report. The late `open` finds its state replaced and returns
    // without another stop, which would hit the interview's capture.
    expect([live.authToken, sendReport.mock.calls.length]).toEqual(['interview', 1]);
  },
);
