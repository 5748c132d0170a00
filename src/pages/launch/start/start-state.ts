import type { StartFailureCardModel } from '#shared/launch/start-failure-card';
import type { LaunchOutcome } from './launch-from-form';

export type StartState =
  | { kind: 'idle' }
  /** A start was cut off in its checks, and goes on as soon as it can. */
  | { kind: 'interrupted'; by: 'relaunch' | 'new token'; order: StartOrder }
  | { kind: 'checking' }
  | { kind: 'launching'; outcome: Promise<LaunchOutcome>; canBeCalledOff(): boolean }
  /** The last interview still runs. */
  | { kind: 'refused' }
  | { kind: 'failed'; card: StartFailureCardModel };

export interface StartOrder {
  takeoverInterviewId?: string | undefined;
  /** After a restart the checks begin without a press. */
  byItself?: boolean;
}

export const IDLE: StartState = { kind: 'idle' };

export function isUnderWay({ kind }: StartState): boolean {
  return kind === 'checking' || kind === 'launching';
}
