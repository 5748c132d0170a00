import { powerMonitor } from 'electron';
import { onInterviewTakenOver } from '../activity/interview-takeover-signal';
import { liveContext } from '../activity/live-context';
import { setSttPausedRecovery } from '../audio/index';
import { type InterviewOwner, makeInterviewOwner } from './interview-owner';
import {
  registerEndRequests,
  registerLaunchRequests,
  registerRunningRequests,
} from './interview-requests';
import { registerKnowledgeRequests } from './knowledge-requests';
import { registerQuestionRequests } from './question-requests';
import { listenForUnsavedRounds } from './rounds-hand-over';

/** What starting and quitting do for this area. */

/** None when the start of the application has failed before this area's step. */
let registered: InterviewOwner | undefined;
let interruptedReport: (() => void) | undefined;

export function registerInterviewIPC(): void {
  registered = makeInterviewOwner();
  const { slot, ends } = registered;
  registerLaunchRequests(slot);
  registerRunningRequests(slot);
  registerEndRequests(slot, ends);
  registerQuestionRequests();
  registerKnowledgeRequests();
  listenForUnsavedRounds();

  onInterviewTakenOver((takeover) => slot.current?.takenOver(takeover));
  liveContext.onAuthExpired((errorCode) => slot.loginExpired(errorCode));
  powerMonitor.on('resume', () => slot.current?.wake());
  setSttPausedRecovery(async () => slot.current?.correctServer());
}

export function prepareInterruptedSttReport(): void {
  interruptedReport = registered?.slot.prepareInterruptedReport();
}

export async function recordInterruptedEnd(): Promise<void> {
  await registered?.slot.recordInterruptedEnd();
}

export function sendInterruptedSttReport(): void {
  interruptedReport?.();
}
