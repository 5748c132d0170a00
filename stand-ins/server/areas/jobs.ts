/*
 * Serves the job board: listing, creating, changing and deleting jobs, reading advertisements, and
 * matching a résumé against a description. Jobs and rounds live in the world, while the feature
 * switches and the daily match counts belong to this closure. Requests pass the session and switch
 * checks, then schema validation, before they change a job. The tailoring endpoints are merged in
 * and share the same model, so the steer's switch for generation reaches both.
 */
import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { JobTargetCapabilities } from '#shared/api/capabilities';
import {
  BOARD_STATUSES,
  JOB_CATEGORIES,
  JOB_TEXT_MAX,
  JOB_TYPES,
  type JobMatchAnalysis,
} from '#shared/jobs/job-target';
import { APPLY_URL, type JobExtraction, jobImageFault } from '#shared/jobs/new-job';
import { calendarDate } from '#shared/time/timestamp';
import { read, text, upload } from '../body';
import { wireTime } from '../clock';
import type { Caller } from '../people/sessions';
import { type Area, type Call, Refusal } from '../routes';
import type { World } from '../world';
import { extractJob, PICTURED_JOB } from './jobs-extraction';
import { basisOf, matchResume } from './jobs-matching';
import { jobModel } from './jobs-model';
import { jobDetail, jobOf, listedJob, moveJob } from './jobs-records';
import { wantedJob } from './jobs-seed';
import { tailoring } from './jobs-tailoring';
import { resumeOf } from './resumes';
import { parsesLeftToday } from './schedule-invites';

const OPEN_JOBS_MAX = 50;
const MATCHES_A_DAY = 20;

const upTo = (name: keyof typeof JOB_TEXT_MAX) =>
  v.pipe(v.string(), v.nonEmpty(), v.maxLength(JOB_TEXT_MAX[name]));
/**
 * A missing key leaves the stored value alone, and null clears it. The key stays absent after
 * parsing, which the Object.assign in PATCH relies on.
 */
const clearable = <T>(schema: v.GenericSchema<unknown, T>) => v.exactOptional(v.nullable(schema));

const CREATE = v.strictObject({
  position: upTo('position'),
  sourceType: v.picklist(['PASTE', 'SCREENSHOT', 'LINK_ONLY']),
  company: v.exactOptional(upTo('company')),
  city: v.exactOptional(upTo('city')),
  jobType: v.exactOptional(v.picklist(JOB_TYPES)),
  positionCategory: v.exactOptional(v.picklist(JOB_CATEGORIES)),
  jdContent: v.exactOptional(upTo('jdContent')),
  applyUrl: clearable(v.pipe(upTo('applyUrl'), v.regex(APPLY_URL))),
  deadline: clearable(v.custom<string>(calendarDate)),
});

const CHANGE = v.strictObject({
  status: v.exactOptional(v.picklist(BOARD_STATUSES)),
  nextEventAt: clearable(v.pipe(v.string(), v.isoTimestamp())),
  nextEventNote: clearable(upTo('nextEventNote')),
  note: clearable(upTo('note')),
  jdContent: clearable(upTo('jdContent')),
});

/** The jobs that a person aims at, and the board. */
export function jobs(world: World) {
  const { sessions, jobTargets, clock } = world;
  // Changed in place by the steer below, so it must stay the same object.
  const offered: JobTargetCapabilities = {
    visible: true,
    boardVisible: true,
    schedule: { visible: true, aiParseAvailable: true },
    generationAvailable: true,
  };
  // Passed as a function, so that the model sees the switch as it is at the time of asking.
  const model = jobModel(clock, () => offered.generationAvailable);
  /** By person and day. */
  const matchesMade = new Map<string, number>();

  // The session is checked first. Either of the two switches is enough to let the caller through.
  function callerOf(call: Call): Caller {
    const caller = sessions.callerOf(call);
    if (offered.visible || offered.boardVisible) return caller;
    throw new Refusal(403, 'jobs are switched off', { errorCode: 'JOB_TARGET_UNAVAILABLE' });
  }
  const named = (call: Call) => jobOf(world, callerOf(call), call.params.id);
  const jobsOf = ({ profile }: Caller) => jobTargets.filter((job) => job.ownerId === profile.id);

  async function extract(advertisement: string): Promise<JobExtraction> {
    await model.think();
    const found = extractJob(advertisement);
    if (!found) throw new Refusal(422, 'no job in it', { errorCode: 'JOB_EXTRACT_EMPTY' });
    return found;
  }

  // With 19 made, the call passes and stores 20; the next is refused. The key holds the server's
  // local date, so counting starts anew at local midnight.
  function countMatch({ profile }: Caller): void {
    const key = `${profile.id} ${new Date(clock.now()).toDateString()}`;
    const made = matchesMade.get(key) ?? 0;
    if (made >= MATCHES_A_DAY) {
      throw new Refusal(429, 'enough for today', { errorCode: 'JOB_MATCH_DAILY_LIMIT' });
    }
    matchesMade.set(key, made + 1);
  }

  return {
    endpoints: {
      ...tailoring(world, model),

      'GET /job-targets/capabilities': (call) => {
        // Skips the switch check, so a client can still learn that the features are off.
        const parseRemainingToday = parsesLeftToday(world, sessions.callerOf(call));
        return { ...offered, schedule: { ...offered.schedule, parseRemainingToday } };
      },

      'GET /job-targets': (call) => jobsOf(callerOf(call)).map((job) => listedJob(world, job)),

      'GET /job-targets/{id}': (call) => jobDetail(world, named(call)),

      'POST /job-targets': (call) => {
        const caller = callerOf(call);
        const wanted = read(CREATE, call.body);
        // Closed jobs do not count, so closing one makes room for another.
        if (jobsOf(caller).filter(({ status }) => status !== 'CLOSED').length >= OPEN_JOBS_MAX) {
          throw new Refusal(409, 'too many open jobs', { errorCode: 'JOB_TARGET_LIMIT' });
        }
        const job = wantedJob(
          { ...wanted, id: randomUUID(), ownerId: caller.profile.id },
          clock.now(),
        );
        jobTargets.push(job);
        return listedJob(world, job);
      },

      'PATCH /job-targets/{id}': (call) => {
        const job = named(call);
        // The status is kept out of the assigned fields: moveJob must receive the job with its old
        // status still on it. Without a status in the body, it gets the present one.
        const { status = job.status, ...texts } = read(CHANGE, call.body);
        Object.assign(job, texts, { updatedAt: wireTime(clock.now()) });
        moveJob(job, status, clock.now());
        return listedJob(world, job);
      },

      'DELETE /job-targets/{id}': (call) => {
        jobTargets.splice(jobTargets.indexOf(named(call)), 1);
        // The job's rounds go with it. The array is emptied and refilled in place, so references
        // to it elsewhere stay valid.
        const others = world.rounds.filter(({ jobTargetId }) => jobTargetId !== call.params.id);
        world.rounds.splice(0, world.rounds.length, ...others);
      },

      'POST /job-targets/extract/text': (call) => {
        // Called for its refusals; the caller is not needed further.
        callerOf(call);
        return extract(text(call.body, 'text'));
      },

      'POST /job-targets/extract/image': (call) => {
        callerOf(call);
        const { type, bytes } = upload(call.body, 'image');
        if (jobImageFault({ type, size: bytes.length })) throw new Refusal(400, 'no such picture');
        // The picture's content is not read: any accepted picture that has bytes yields the same
        // prepared advertisement.
        return extract(bytes.length > 0 ? PICTURED_JOB : '');
      },

      'POST /job-targets/{id}/match': async (call): Promise<JobMatchAnalysis> => {
        const caller = callerOf(call);
        const job = named(call);
        const resume = resumeOf(world, caller, text(call.body, 'resumeId'));
        // Taken before the wait, so it records the description and résumé as they were when the
        // match was asked for.
        const basis = basisOf(job.jdContent, resume.parsedData);
        const { jd, parsed } = await model.study(job, resume);
        // Counted after the study, so a study that fails uses up none of the day's matches.
        countMatch(caller);
        const createdAt = wireTime(clock.now());
        const analysis = { resumeId: resume.id, createdAt, result: matchResume(jd, parsed) };
        // Keeps one analysis per résumé, the newest first. The list is read after the wait, so a
        // match that finished meanwhile for another résumé is not lost.
        const others = job.analyses.filter(({ resumeId }) => resumeId !== resume.id);
        job.analyses = [{ ...analysis, basis }, ...others];
        return { ...analysis, stale: false };
      },
    },

    steer: {
      /** Switches parts of the job features on and off. */
      offer(changes: Partial<JobTargetCapabilities>): void {
        // The merge is shallow: a schedule given here replaces the whole schedule object.
        Object.assign(offered, changes);
      },
    },
  } satisfies Area;
}
