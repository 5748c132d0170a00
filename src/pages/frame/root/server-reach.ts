import { create } from 'zustand';
import { isKeptBack, isRefusal } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import { type Clock, within } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { api } from '../api/api';
import { isWindowHidden } from '../window-visibility';

/** The first screen is there after three seconds at the latest, and says by then what is wrong. */
const SILENT_AFTER_MS = 2000;
const GIVE_UP_MS = 5000;
const ASK_AGAIN_MS = 5000;
/** One address may go on failing while the server answers: it is read again ever more rarely. */
const LONGEST_PAUSE_MS = 20_000;
/** What has no need of a page, as unsaved notes and reminders, still goes on while nobody looks. */
const HIDDEN_PAUSE_MS = 60_000;

interface ServerReach {
  /** The server doesn't answer. Pages open without it then, and say so. */
  isSilent: boolean;
  /** A request has failed, and the server hasn't answered since. */
  isInDoubt: boolean;
}

export const useServerReach = create<ServerReach>(() => ({ isSilent: false, isInDoubt: false }));

/** Asks the server for anything at all until it answers, and again after a request that fails. */
export function watchServer(clock: Clock): () => void {
  const nextQuestion = new Timer(clock);
  let watching = true;
  let isAsking = false;
  let answeredAtMs = clock.now();
  let pauseMs = 0;

  const askAfter = (delayMs: number): void =>
    nextQuestion.set(isWindowHidden() ? HIDDEN_PAUSE_MS : delayMs, ask);
  const ask = async (): Promise<void> => {
    isAsking = true;
    const answer = isAnswering();
    const inTime = await within(clock, SILENT_AFTER_MS, answer);
    if (inTime !== true && watching) useServerReach.setState({ isSilent: true });
    const hasAnswered = await answer;
    if (!watching) return;
    isAsking = false;
    if (!hasAnswered) return askAfter(ASK_AGAIN_MS);
    answeredAtMs = clock.now();
    useServerReach.setState({ isSilent: false, isInDoubt: false });
  };
  const endFollowing = api.followTrouble(() => {
    useServerReach.setState({ isInDoubt: true });
    if (isAsking || nextQuestion.isSet) return;
    const wasCalm = clock.now() - answeredAtMs > LONGEST_PAUSE_MS;
    pauseMs = wasCalm
      ? ASK_AGAIN_MS
      : Math.min(Math.max(ASK_AGAIN_MS, pauseMs * 2), LONGEST_PAUSE_MS);
    askAfter(pauseMs);
  });
  const askAtOnce = (): void => {
    if (isWindowHidden() || !nextQuestion.isSet) return;
    nextQuestion.clear();
    void ask();
  };
  document.addEventListener('visibilitychange', askAtOnce);
  void ask();
  return () => {
    watching = false;
    nextQuestion.clear();
    document.removeEventListener('visibilitychange', askAtOnce);
    endFollowing();
  };
}

/**
 * Runs whenever the server answers again, for what couldn't be read meanwhile. Requests that began
 * while it was silent may hang for long yet.
 */
export function onServerBack(run: (wasSilent: boolean) => void): () => void {
  return useServerReach.subscribe((now, before) => {
    if (isSound(now) && !isSound(before)) run(before.isSilent);
  });
}

const isSound = (reach: ServerReach): boolean => !reach.isSilent && !reach.isInDoubt;

/**
 * A refusal is an answer, too; trouble of the server's own is none, nor is what a gateway or a router says
 * in its place while it restarts.
 */
async function isAnswering(): Promise<boolean> {
  try {
    await api.healthCheck({ timeoutMs: GIVE_UP_MS });
    return true;
  } catch (error) {
    return isRefusal(error) || (!isKeptBack(error) && (failureStatus(error) ?? 500) < 500);
  }
}
