import { type Clock, sleep, within } from '#shared/time/clock';

const CHECK_MS = 50;

/** What was said just now is known to be speech only when its sound has been looked at. */
const SOUND_ON_ITS_WAY_MS = 250;

/** Who presses a button may still be saying the last words. Whoever speaks on isn't answering. */
const LAST_WORDS_MS = 2000;

export interface LastWordsSource {
  /** One that is never set back. */
  clock: Clock;
  /** Whether the open microphone may still give words of what it has heard. */
  areDue(): boolean;
  /** Those words never come from here on. */
  giveUp(): void;
  /** Completes when microphones that were closed have given their last words. */
  settled(): Promise<void>;
  stopListening(): void;
}

/** Completes when the words of all that has been said are told, or are given up for lost. */
export async function finishWords(source: LastWordsSource, withinMs: number): Promise<void> {
  const { clock, areDue, giveUp, settled, stopListening } = source;
  const startedAtMs = clock.now();
  const passedMs = (): number => clock.now() - startedAtMs;
  await within(clock, withinMs, settled());
  while (passedMs() < withinMs && (areDue() || passedMs() < SOUND_ON_ITS_WAY_MS)) {
    if (passedMs() >= LAST_WORDS_MS) stopListening();
    await sleep(clock, CHECK_MS);
  }
  giveUp();
}
