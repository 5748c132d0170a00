import { create } from 'zustand';
import { type Clock, sleep } from '#shared/time/clock';
import { api } from '../api/api';
import { get } from '../api/call';
import { isApiFailure } from '../api/failure';

/** The first screen has to know it, and nobody waits longer than three seconds for that one. */
const ANSWER_WITHIN_MS = 2500;
const ASK_AGAIN_MS = 5000;

/** Whether the server was silent when it was last asked. */
export const useServerReach = create(() => ({ isSilent: false }));

/** Asks the server for anything at all until it answers, and lets the pages know meanwhile. */
export function watchServer(clock: Clock): () => void {
  let watching = true;
  const watch = async (): Promise<void> => {
    while (watching) {
      const isSilent = !(await answers());
      if (!watching) return;
      useServerReach.setState({ isSilent });
      if (!isSilent) return;
      await sleep(clock, ASK_AGAIN_MS);
    }
  };
  void watch();
  return () => {
    watching = false;
  };
}

/** A refusal is an answer, too. */
async function answers(): Promise<boolean> {
  try {
    await api.send(get('/auth/providers', { timeoutMs: ANSWER_WITHIN_MS }));
    return true;
  } catch (error) {
    return isApiFailure(error) && error.response !== undefined;
  }
}
