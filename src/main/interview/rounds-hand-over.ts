import * as v from 'valibot';
import { Signal } from '#shared/base/signal';
import type { InflightQa } from '#shared/questions/qa-save';
import { within } from '#shared/time/clock';
import { listen } from '../bridge/answer';
import { getFloatingWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';
import { systemClock } from '../time/system-clock';
import { InflightRound, type KeptRounds, keepRounds } from './interview-ends';
import type { OwnedSession } from './unsent-answers';

/** A page that works answers at once, whatever its requests are waiting for. */
const HAND_OVER_MS = 2500;

interface HandOver {
  interviewId: string;
  inflight: InflightQa[];
}

const handedOver = new Signal<HandOver>('[Interview] keeping unsaved rounds failed:');

export function listenForUnsavedRounds(): void {
  listen('quit:unsaved-rounds', {
    read: [v.object({ interviewId: v.string(), inflight: v.array(InflightRound) })],
    act: (rounds) => handedOver.raise(rounds),
  });
}

/** Writes down what the floating window holds of an interview and the server may not have. */
export async function keepUnsavedRounds(whose: OwnedSession, ends: KeptRounds): Promise<void> {
  let stopListening = (): void => {};
  const kept = new Promise<void>((resolve) => {
    stopListening = handedOver.on(({ interviewId, inflight }) => {
      resolve();
      if (interviewId === whose.interviewId) keepRounds(ends, whose, inflight);
    });
  });
  const isAsked = tell(getFloatingWindow(), 'quit:hand-over-rounds');
  // The caller writes the end first. Nothing else runs while Windows holds its file, nor does the
  // page's time.
  await undefined;
  if (isAsked) await within(systemClock, HAND_OVER_MS, kept);
  stopListening();
}
