/*
 * Plays a question through the run's player whenever the flow comes to speaking, and turns the way
 * the playback came out into an event that moves the flow on. Neither a skip nor a replay touches
 * the player: both only dispatch, and the phase that follows stops or starts the sound.
 */
import { isAnswering } from '#shared/practice/flow';
import { describeSpeechFailure } from '#shared/practice/speech-failure';
import { loadPracticeConfig } from '#shared/practice/stored';
import { onPhase, type Run, type RunState } from './run';

/** Reads each question aloud for as long as the phase says so. */
export function followReading(run: Run): () => void {
  const rate = loadPracticeConfig(localStorage, run.userId)?.speechRate ?? 1;
  return onPhase(run, ({ phase, turn }) => {
    run.player.stop();
    if (phase === 'speaking' && turn) void read(run, turn.id, rate);
  });
}

export function skipReading(run: Run): void {
  noteFirstQuestion(run, 'skipped');
  run.dispatch({ type: 'skipTts' });
}

export function canReplay({ flow }: RunState): boolean {
  return flow.ttsAvailable && isAnswering(flow);
}

export function replayQuestion(run: Run): void {
  if (canReplay(run.get())) run.dispatch({ type: 'ttsStarted' });
}

async function read(run: Run, turnId: string, rate: number): Promise<void> {
  const outcome = await run.player.play(turnId, rate);
  // The phase change that stops the player has already moved the flow on, so an end reported here
  // would come on top of it.
  if (outcome === 'stopped') return;
  if (outcome === 'ended') noteFirstQuestion(run, 'played');
  else console.warn(`[practice] speech playback failed: ${describeSpeechFailure(outcome)}`);
  run.dispatch({ type: outcome === 'ended' ? 'ttsEnded' : 'ttsFailed' });
}

function noteFirstQuestion(run: Run, via: 'played' | 'skipped'): void {
  if (run.get().answered.length === 0) run.track('practice.first_prompt_done', { via });
}
