import { create } from 'zustand';
import { get } from '#shared/api/call';
import { isApiFailure } from '#shared/api/failure';
import { type Clock, sleep, within } from '#shared/time/clock';
import { api } from '../api/api';

/** The first screen is there after three seconds at the latest, and says by then what is wrong. */
const SILENT_AFTER_MS = 2000;
const GIVE_UP_MS = 5000;
const ASK_AGAIN_MS = 5000;

/** Whether the server doesn't answer. Pages open without it then, and say so. */
export const useServerReach = create(() => ({ isSilent: false }));

/** Asks the server for anything at all until it answers. */
export function watchServer(clock: Clock): () => void {
  let watching = true;
  const note = (isSilent: boolean): void => {
    if (watching) useServerReach.setState({ isSilent });
  };
  const watch = async (): Promise<void> => {
    while (watching) {
      const answer = isAnswering();
      if ((await within(clock, SILENT_AFTER_MS, answer)) !== true) note(true);
      if (await answer) return note(false);
      await sleep(clock, ASK_AGAIN_MS);
    }
  };
  void watch();
  return () => {
    watching = false;
  };
}

/** A refusal is an answer, too. */
async function isAnswering(): Promise<boolean> {
  try {
    await api.send(get('/auth/providers', { timeoutMs: GIVE_UP_MS }));
    return true;
  } catch (error) {
    return isApiFailure(error, 'status');
  }
}
