import { AutoSubmitCountdown } from '#shared/practice/auto-submit';
import { awaitsWords, currentText, isAnswering } from '#shared/practice/flow';
import { segmentOf, spokenKeys, spokenText } from '#shared/practice/spoken-answer';
import type { PartialEvent, SentenceEvent } from '#shared/recognition/transcript-event';
import { core } from '../../frame/bridge';
import { markActivity } from './activity';
import { isTooShort, noteMore, sendAnswer, submitAnswer } from './answering';
import { LAST_WORDS_MS, lastWords, resetTurn } from './capture';
import { onPhase, type Run } from './run';

/** How a spoken answer grows, and how it comes to be sent without a button. */

/** The fifth try of a recognition line whose network is away comes after 15.5 s, and takes a while. */
const FINISHED_ANSWER_MS = 20_000;

export function followHearing(run: Run): (() => void)[] {
  const countdown = new AutoSubmitCountdown(run.clock, {
    onTick: (secondsLeft) => run.set({ secondsLeft }),
    onSubmit: () => endAnswer(run),
  });

  return [
    () => countdown.stop(),
    onPhase(run, (flow) => {
      countdown.stop();
      const { answerStartMs = isAnswering(flow) ? run.stopwatchMs() : undefined } = run.get();
      run.set({ shortPrompt: false, answerStartMs });
      if (flow.phase === 'confirming') countdown.start();
      if (awaitsWords(flow)) void catchUp(run);
    }),
    core().on('practice:transcript', (event) => hear(run, event)),
    core().on(
      'practice:speech-edge',
      ({ active }) => active && resumeAnswer(run, currentText(run.get().flow)),
    ),
    core().on('practice:turn-ended', () => endTurn(run)),
  ];
}

/**
 * Whoever is asked something falls silent without having finished: nothing is sent by itself until
 * the returned end is called.
 */
export function holdAnswer(run: Run): () => void {
  run.isAsked = true;
  resumeAnswer(run);
  return () => {
    run.isAsked = false;
    // Whoever had said all wouldn't speak again.
    resetTurn(run, saidSoFar(run));
  };
}

/**
 * The candidate had only paused. The next pause ends what was `said`; without it they may think for as
 * long as they like.
 */
export function resumeAnswer(run: Run, said = ''): void {
  if (run.get().flow.phase !== 'confirming') return;
  run.dispatch({ type: 'resumeAnswer' });
  resetTurn(run, said);
}

/** Whoever promises more may think about it for as long as they like. */
export function addMore(run: Run): void {
  run.set({ shortPrompt: false });
  resetTurn(run);
}

function endAnswer(run: Run): void {
  const hasOpenWords = run.get().flow.answer.spoken.partial !== undefined;
  if (isTooShort(run) && !hasOpenWords) {
    // Whoever is about to be asked for more may be going on just now: the microphone stays on.
    sendAnswer(run);
    resetTurn(run);
  } else submitAnswer(run);
}

function saidSoFar(run: Run): string {
  return spokenText(run.get().flow.answer.spoken);
}

/** Lets the last words come in, and then does what they were awaited for. */
async function catchUp(run: Run): Promise<void> {
  const isFinished = run.get().flow.phase === 'finishing';
  await lastWords(run, isFinished ? FINISHED_ANSWER_MS : LAST_WORDS_MS);
  if (!run.isHere()) return;
  if (run.get().flow.phase === 'finishing') sendAnswer(run);
  else run.dispatch({ type: 'wordsIn' });
}

function hear(run: Run, event: PartialEvent | SentenceEvent): void {
  const { flow: before } = run.get();
  run.dispatch({ type: 'heard', words: event });
  const { flow } = run.get();
  if (flow.answer === before.answer) return;
  const { key, text } = segmentOf(event);
  if (!spokenKeys(before.answer.spoken).includes(key)) resumeAnswer(run, currentText(flow));
  // What is still open may become "稍等，让我想一下". After a lost line words come late, and whoever has
  // said them may be silent by now.
  if (event.type === 'sentence' && noteMore(run)) resetTurn(run, currentText(flow));
  if (!text.trim()) return;
  markActivity(run);
  run.track('practice.answer_started', { mode: 'voice' });
}

function endTurn(run: Run): void {
  const { flow, shortPrompt } = run.get();
  if (flow.phase !== 'listening') return;
  // Who is asked for more answers with more words, or with a button, but never by thinking.
  if (run.isAsked || shortPrompt || !saidSoFar(run)) resetTurn(run);
  else run.dispatch({ type: 'turnEnded' });
}
