/*
 * Defines how an interview round is stored and derives from it what is sent out. A new round is
 * filled up with defaults; its job, résumé and interviews are looked up each time it is shown, so
 * a change to them needs no update here. The form for lists is cut down from the detailed one.
 * Overlaps are sought among rounds in that shorter form.
 */
import { findScheduleConflicts } from '#shared/schedule/conflicts';
import {
  endMs,
  type JobSchedule,
  type JobScheduleDetail,
  SCHEDULE_LIMITS,
  type ScheduleConflictPair,
} from '#shared/schedule/round';
import { DAY_MS } from '#shared/time/local-time';
import { wireTime } from '../clock';
import type { Owned } from '../owned';
import type { World } from '../world';
import { sessionSummary } from './jobs-records';

/** A round as the server keeps it. What can be looked up is not kept with it. */
export interface StoredSchedule
  extends Owned<Omit<JobScheduleDetail, 'job' | 'resumeName' | 'interviews' | 'meetingPurgedAt'>> {
  /**
   * The newest comes first, as new sessions are put in front.
   */
  interviewIds: string[];
}

type Known = Pick<StoredSchedule, 'id' | 'ownerId' | 'jobTargetId' | 'startAt'>;

/** A round as it comes into the calendar, with whatever is known of it. */
export function bookedRound(known: Known & Partial<StoredSchedule>, nowMs: number): StoredSchedule {
  // What is known comes last and wins over the defaults. That goes for a key set to undefined,
  // too, so leave out what isn't known.
  return {
    roundNo: 1,
    roundLabel: null,
    durationMin: SCHEDULE_LIMITS.defaultDurationMin,
    timeZone: 'Asia/Shanghai',
    status: 'SCHEDULED',
    result: 'PENDING',
    mode: null,
    platform: null,
    meeting: null,
    address: null,
    interviewer: null,
    prepNote: null,
    checklist: [],
    reminderOffsets: [],
    resumeId: null,
    resultNote: null,
    nextStep: null,
    interviewIds: [],
    sequence: 0,
    updatedAt: wireTime(nowMs),
    ...known,
  };
}

/** An interview or a practice was begun, from a round or from none. */
export function noteSessionOfRound(world: World, id: string | undefined, sessionId: string): void {
  // Does nothing without an id or for one that no round has.
  world.rounds.find((round) => round.id === id)?.interviewIds.unshift(sessionId);
}

export function roundDetail(world: World, stored: StoredSchedule): JobScheduleDetail {
  const { ownerId: _, interviewIds, ...round } = stored;
  const job = world.jobTargets.find(({ id }) => id === round.jobTargetId);
  // Whoever removes a job has to remove its rounds as well, or showing them fails here.
  if (!job) throw new Error(`Round ${round.id} has outlived its job`);
  // A résumé that has been deleted isn't an error: the round is shown with a resumeId of null.
  const resume = world.resumes.find(({ id }) => id === round.resumeId);
  // Counted from the end of the round. From that moment on meeting and address are withheld from
  // the answer, but the stored round still has them.
  const purgeMs = endMs(round) + SCHEDULE_LIMITS.meetingRetentionDays * DAY_MS;
  return {
    ...round,
    job: { id: job.id, company: job.company ?? null, position: job.position, status: job.status },
    ...(resume ? { resumeName: resume.fileName } : { resumeId: null }),
    ...(round.reminderOffsets.length === 0 && { reminder: { mode: 'default', items: [] } }),
    ...(world.clock.now() >= purgeMs
      ? { meeting: null, address: null, meetingPurgedAt: wireTime(purgeMs) }
      : { meetingPurgedAt: null }),
    interviews: interviewIds
      .flatMap((id) => sessionSummary(world, id))
      .map(({ round: _, ...link }) => link),
  };
}

export function listedRound(world: World, stored: StoredSchedule): JobSchedule {
  // Takes out what a list doesn't show. Of the meeting only hasUrl goes back in, so link, code and
  // passcode stay with the detail; after the purge it is false.
  const { meeting, address, meetingPurgedAt, interviewer, prepNote, nextStep, ...rest } =
    roundDetail(world, stored);
  const { resumeName, interviews, ...listed } = rest;
  return { ...listed, meeting: { hasUrl: Boolean(meeting?.url) } };
}

/** A day on which a test can be taken is in nobody's way. */
export function overlapping(round: JobSchedule, others: readonly JobSchedule[]): JobSchedule[] {
  // Only a round that is still planned can be in the way, so a cancelled or finished one gets an
  // empty list.
  if (round.status !== 'SCHEDULED' || round.allDay) return [];
  return findScheduleConflicts(round, others).filter(({ allDay }) => !allDay);
}

/**
 * Compares each round only with those behind it, so that a pair isn't listed twice: of three
 * rounds, the first is held against two, the second against one and the last against none.
 */
export function conflictPairs(rounds: readonly JobSchedule[]): ScheduleConflictPair[] {
  return rounds.flatMap((round, at) =>
    overlapping(round, rounds.slice(at + 1)).map(({ id }) => ({ aId: round.id, bId: id })),
  );
}
