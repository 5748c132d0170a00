import { AutoSubmitCountdown } from '#shared/practice/auto-submit';
import { isAnswering, isHearing } from '#shared/practice/flow';
import { segmentOf, spokenKeys, spokenText, withSpoken } from '#shared/practice/spoken-answer';
import type { PartialEvent, SentenceEvent } from '#shared/recognition/transcript-event';
import { core } from '../../frame/bridge';
import { markActivity } from './activity';
import { submitAnswer } from './answering';
import { resetTurn } from './capture';
import { onPhase, type Run } from './run';

/** How a spoken answer grows, and how it comes to be sent without a button. */

/** Recognition needs about a second to finish a sentence that has just been said. */
const FINISH_VOICE_GRACE_MS = 1200;

export function followHearing(run: Run): (() => void)[] {
  const countdown = new AutoSubmitCountdown(run.clock, {
    onTick: (secondsLeft) => run.set({ secondsLeft }),
    onSubmit: () => finishVoice(run),
  });
  run.countdown = countdown;
  const stopWaiting = (): void => {
    countdown.stop();
    run.grace.clear();
  };

  return [
    stopWaiting,
    onPhase(run, (flow) => {
      stopWaiting();
      const { answerStartMs = isAnswering(flow) ? run.stopwatchMs() : undefined } = run.get();
      run.set({ shortPrompt: false, answerStartMs });
      if (flow.phase === 'confirming') countdown.start();
    }),
    core().on('practice:transcript', (event) => hear(run, event)),
    core().on('practice:speech-edge', ({ active }) => active && resumeAnswer(run)),
    core().on('practice:turn-ended', () => {
      const { phase, transcript } = run.get().flow;
      if (phase !== 'listening') return;
      if (transcript) run.dispatch({ type: 'turnEnded' });
      else resetTurn(run);
    }),
  ];
}

/** The candidate had only paused. */
export function resumeAnswer(run: Run): void {
  if (run.get().flow.phase !== 'confirming') return;
  run.dispatch({ type: 'resumeAnswer' });
  resetTurn(run);
}

function hear(run: Run, event: PartialEvent | SentenceEvent): void {
  const { flow, spoken: before } = run.get();
  const { key, text } = segmentOf(event);
  // A replay or a failed submission may have cut in: the next partial would take this one's place.
  const closesPartial = event.type === 'sentence' && key === before.partial?.key;
  if (!(isHearing(flow) || closesPartial) || run.ignoredKeys.includes(key)) return;
  if (!spokenKeys(before).includes(key)) resumeAnswer(run);
  if (text.trim()) markActivity(run);

  const spoken = withSpoken(before, event);
  const transcript = spokenText(spoken);
  run.set({ spoken });
  if (transcript) run.track('practice.answer_started', { mode: 'voice' });
  run.dispatch({ type: 'transcript', text: transcript });
  if (closesPartial && run.grace.isSet) {
    run.grace.clear();
    submitSpoken(run);
  }
}

function finishVoice(run: Run): void {
  if (run.get().spoken.partial) run.grace.set(FINISH_VOICE_GRACE_MS, () => submitSpoken(run));
  else submitSpoken(run);
}

/** Recognition can take its words back; then there is nothing to count down to. */
function submitSpoken(run: Run): void {
  if (run.get().flow.transcript) submitAnswer(run);
  else resumeAnswer(run);
}
