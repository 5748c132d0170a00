import { powerMonitor } from 'electron';
import { onInterviewTakenOver } from '../activity/interview-takeover-signal';
import { liveContext } from '../activity/live-context';
import { setSttPausedRecovery } from '../audio/index';
import { makeInterviewOwner } from './interview-owner';
import {
  registerEndRequests,
  registerLaunchRequests,
  registerRunningRequests,
} from './interview-requests';
import type { InterviewSlot } from './interview-slot';
import { registerKnowledgeRequests } from './knowledge-requests';
import { registerQuestionRequests } from './question-requests';

/** What starting and quitting do for this area. */

/** None when the start of the application has failed before this area's step. */
let registered: InterviewSlot | undefined;
let interruptedReport: (() => void) | undefined;

export function registerInterviewIPC(): void {
  const { slot, ends } = makeInterviewOwner();
  registered = slot;
  registerLaunchRequests(slot);
  registerRunningRequests(slot);
  registerEndRequests(slot, ends);
  registerQuestionRequests();
  registerKnowledgeRequests();

  onInterviewTakenOver((takeover) => slot.current?.takenOver(takeover));
  liveContext.onAuthExpired((errorCode) => slot.loginExpired(errorCode));
  powerMonitor.on('resume', () => slot.current?.wake());
  setSttPausedRecovery(async () => slot.current?.correctServer());
}

export function prepareInterruptedSttReport(): void {
  interruptedReport = registered?.prepareInterruptedReport();
}

export function recordInterruptedEnd(): void {
  registered?.recordInterruptedEnd();
}

export function sendInterruptedSttReport(): void {
  interruptedReport?.();
}
