/*
 * Runs launches against scripted steps and checks which steps were taken, in what order, and what
 * came out. The `launch` helper logs the steps and adds the outcome as the last entry, so one list
 * shows both. The last test feeds readiness replies straight to `requireGenerationReady`.
 */
import { expect, test } from 'vitest';
import type { InterviewRecord } from '#shared/api/interview';
import {
  type LaunchSteps,
  launchInterview,
  requireGenerationReady,
} from '#shared/interview/launch';

const ID = 'A4C1D0F2-7B3E-4F68-9D15-C20E8B6A7F94';

/** Runs a launch and tells what it did, in order, and how it ended. */
async function launch(changes: {
  id?: string;
  started?: boolean;
  readiness?: unknown;
  canCleanup?: boolean;
}): Promise<string[]> {
  const steps: string[] = [];
  // Without a `readiness`, the options get no `knowledge` at all, which is the launch that has
  // nothing to wait for.
  const { id = ID, started = true, readiness, canCleanup = true } = changes;
  const options: LaunchSteps = {
    isCurrent: () => true,
    create: async () => {
      steps.push('create');
      return { id } as InterviewRecord;
    },
    start: async () => {
      steps.push('start');
      return started;
    },
    // Cleaning up fails on purpose: the expected outcome is still the reason the launch failed,
    // never "offline".
    end: async () => {
      steps.push('end');
      throw new Error('offline');
    },
    ...(readiness !== undefined && {
      knowledge: { readiness: async () => readiness, canCleanup: async () => canCleanup },
    }),
  };
  const outcome = await launchInterview(options).then(
    () => 'runs',
    (error: Error) => error.message,
  );
  return [...steps, outcome];
}

const ready = {
  protocolVersion: 1,
  interviewId: ID,
  observedAt: '2026-01-05T09:30:00.000Z',
  state: 'READY',
  reason: null,
};
const blocked = { ...ready, state: 'BLOCKED', reason: 'MODEL_NOT_READY' };

// An unusable id stops the launch before there is anything to start or end. The last row may not
// clean up, so `end` is missing and the outcome is "unknown" instead of "failed".
test.each([
  { given: {}, steps: ['create', 'start', 'runs'] },
  { given: { readiness: ready }, steps: ['create', 'start', 'runs'] },
  { given: { id: 'not-an-id' }, steps: ['create', 'INTERVIEW_RESPONSE_INVALID'] },
  { given: { started: false }, steps: ['create', 'start', 'end', 'INTERVIEW_START_FAILED'] },
  {
    given: { readiness: blocked },
    steps: ['create', 'end', 'KNOWLEDGE_NOT_READY:MODEL_NOT_READY'],
  },
  {
    given: { readiness: ready, started: false, canCleanup: false },
    steps: ['create', 'start', 'INTERVIEW_START_UNKNOWN'],
  },
])('a launch goes $steps', async ({ given, steps }) => {
  expect(await launch(given)).toEqual(steps);
});

// All but the last row spoil one field of a sound reply, for instance a READY that gives a reason
// for being blocked. The last is no reply at all.
test.each([
  { ...ready, reason: 'MODEL_NOT_READY' },
  { ...ready, observedAt: 'just now' },
  { ...ready, interviewId: 'another' },
  { ...blocked, reason: 'TIRED' },
  undefined,
])('a readiness that contradicts itself is no answer: %o', (reply) => {
  expect(() => requireGenerationReady(reply, ID)).toThrow('KNOWLEDGE_PROTOCOL_INVALID');
});
