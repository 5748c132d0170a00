/*
 * Lists, books, changes, concludes and deletes the interview rounds held in `world.rounds`. For a
 * booking or an edit, a schema checks the body, `changed` lays it over a blank or stored round,
 * and the result is pushed or put in place by `replace` before `saved` builds the reply with its
 * conflicts. Refusals are thrown before anything is stored, so a refused request leaves the list
 * as it was. Stored rounds are located by object identity, which is why the object that `named`
 * returns has to be passed on and not a copy.
 */
import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import { SCHEDULE_CALENDAR_CAPABILITY } from '#shared/endpoints/schedules';
import { isPlainWebLink } from '#shared/schedule/meeting-url';
import { MAX_REMINDER_OFFSET_MIN, MAX_REMINDER_OFFSETS } from '#shared/schedule/reminder-prefs';
import {
  byStart,
  type JobSchedule,
  SCHEDULE_LIMITS as LIMITS,
  listWindow,
  MEETING_PLATFORMS,
  needsResult,
  ROUND_TEXT_MAX,
  SCHEDULE_MODES,
  SCHEDULE_RESULTS,
  type ScheduleList,
  type ScheduleSaveResult,
  startMs,
} from '#shared/schedule/round';
import { calendarDaysBetween } from '#shared/time/local-time';
import { isValidTimeZone } from '#shared/time/zones';
import { read } from '../body';
import { wireTime } from '../clock';
import { ownRecord } from '../owned';
import type { Caller } from '../people/sessions';
import { type Area, type Call, Refusal } from '../routes';
import type { World } from '../world';
import { jobOf, moveJob } from './jobs-records';
import { resumeOf } from './resumes';
import { parseInvitation } from './schedule-invites';
import {
  bookedRound,
  conflictPairs,
  listedRound,
  overlapping,
  roundDetail,
  type StoredSchedule,
} from './schedule-records';

/**
 * An empty text is refused: a client empties a field by sending null.
 */
const upTo = (name: keyof typeof ROUND_TEXT_MAX) =>
  v.pipe(v.string(), v.nonEmpty(), v.maxLength(ROUND_TEXT_MAX[name]));
const whole = (min: number, max: number) =>
  v.pipe(v.number(), v.integer(), v.minValue(min), v.maxValue(max));
/**
 * A missing member leaves the field alone and null empties it. An explicit undefined is refused,
 * since spreading it over a stored round would wipe the value.
 */
const clearable = <T>(schema: v.GenericSchema<unknown, T>) => v.exactOptional(v.nullable(schema));
const instant = v.pipe(v.string(), v.isoTimestamp());

/**
 * Being strict, it refuses members such as status, ownerId or allDay that a client must not set
 * here. The 1440 minutes leave room for a whole day; `changed` holds rounds with a time of day to
 * the tighter limit.
 */
const CHANGE = v.strictObject({
  roundNo: v.exactOptional(whole(1, LIMITS.maxRoundsPerJob)),
  roundLabel: clearable(upTo('roundLabel')),
  startAt: v.exactOptional(instant),
  durationMin: v.exactOptional(whole(LIMITS.minDurationMin, 1440)),
  timeZone: v.exactOptional(v.custom<string>(isValidTimeZone)),
  mode: clearable(v.picklist(SCHEDULE_MODES)),
  platform: clearable(v.picklist(MEETING_PLATFORMS)),
  meeting: clearable(
    v.strictObject({
      url: v.nullable(v.pipe(upTo('meetingUrl'), v.check(isPlainWebLink))),
      code: v.nullable(upTo('meetingCode')),
      passcode: v.nullable(upTo('passcode')),
    }),
  ),
  address: clearable(upTo('address')),
  interviewer: clearable(upTo('interviewer')),
  prepNote: clearable(upTo('prepNote')),
  resumeId: clearable(v.string()),
  reminderOffsets: v.exactOptional(
    v.pipe(v.array(whole(0, MAX_REMINDER_OFFSET_MIN)), v.maxLength(MAX_REMINDER_OFFSETS)),
  ),
  checklist: v.exactOptional(
    v.pipe(
      v.array(v.strictObject({ id: v.string(), text: upTo('checklistItem'), done: v.boolean() })),
      v.maxLength(LIMITS.checklistMaxItems),
    ),
  ),
});

/**
 * The later startAt replaces the optional one from CHANGE, so a booking can't do without a start.
 */
const CREATE = v.strictObject({ ...CHANGE.entries, jobTargetId: v.string(), startAt: instant });

/**
 * Without a status the round keeps the one it has, and that one then decides whether a result is
 * kept.
 */
const OUTCOME = v.strictObject({
  status: v.exactOptional(v.picklist(['SCHEDULED', 'DONE', 'CANCELLED', 'NO_SHOW'])),
  result: v.exactOptional(v.picklist(SCHEDULE_RESULTS)),
  resultNote: clearable(upTo('resultNote')),
  nextStep: clearable(upTo('nextStep')),
});

type Change = v.InferOutput<typeof CHANGE>;

/** The interview rounds that people have booked. */
export function schedule(world: World) {
  const { sessions, rounds, clock } = world;

  // The caller is identified first, and another user's round is answered like one that doesn't
  // exist.
  const named = (call: Call): StoredSchedule =>
    ownRecord(sessions.callerOf(call), rounds, call.params.id, '这场面试不存在');

  const roundsOf = ({ profile }: Caller): JobSchedule[] =>
    rounds
      .filter(({ ownerId }) => ownerId === profile.id)
      .map((round) => listedRound(world, round))
      .sort(byStart);

  // Builds the round as it would be after the change, without touching the stored one, so it may
  // still refuse.
  function changed(caller: Caller, before: StoredSchedule, change: Change): StoredSchedule {
    // The default applies only to a missing meeting; null passes through and clears it.
    const { meeting = before.meeting, ...plain } = change;
    if (plain.resumeId) resumeOf(world, caller, plain.resumeId);
    const round = { ...before, ...plain };
    const { platform, startAt, durationMin } = round;
    // Clients can't send dialIn, so it is carried over from the old meeting. The platform is
    // copied from the merged round, which keeps both in step even when only the platform changes.
    round.meeting = meeting && { dialIn: before.meeting?.dialIn ?? null, ...meeting, platform };
    // A new start or length turns an all-day round into a timed one. This must come before the
    // limit below: going from 1440 to 720 minutes drops allDay and is then refused, while sending
    // 1440 again with the same start passes.
    if (startAt !== before.startAt || durationMin !== before.durationMin) {
      delete round.allDay;
      delete round.startDate;
    }
    if (!round.allDay && durationMin > LIMITS.maxDurationMin) {
      throw new Refusal(400, '面试时长最多 10 小时');
    }
    return round;
  }

  // Expects the very object that is in the list, since indexOf compares by identity. If clock and
  // last change both stand at 5000 ms, the new updatedAt is 5001.
  function replace(before: StoredSchedule, after: StoredSchedule): StoredSchedule {
    // Later than the last change even within a millisecond: clients keep a detail while this is the same.
    const updatedAt = wireTime(Math.max(clock.now(), Date.parse(before.updatedAt) + 1));
    const round = { ...after, sequence: before.sequence + 1, updatedAt };
    rounds[rounds.indexOf(before)] = round;
    return round;
  }

  // Call it once the round is stored: the list that it is compared with then includes the round
  // itself.
  function saved(caller: Caller, round: StoredSchedule): ScheduleSaveResult {
    const conflicts = overlapping(listedRound(world, round), roundsOf(caller)).map(
      ({ job: { company, position }, roundNo, roundLabel }) => ({
        company,
        position,
        roundNo,
        roundLabel,
      }),
    );
    return { schedule: roundDetail(world, round), conflicts };
  }

  /** A calendar moves only what lies ahead, and only to what lies ahead. The form may do more. */
  function checkMove(round: StoredSchedule, { startAt = round.startAt }: Change): void {
    if (round.status !== 'SCHEDULED') {
      throw new Refusal(409, 'not booked any more', { errorCode: 'JOB_SCHEDULE_READ_ONLY' });
    }
    // Without a new start the present one is tested, so a calendar can't edit a round that has
    // already begun, not even its notes.
    if (Date.parse(startAt) < clock.now()) {
      throw new Refusal(400, 'in the past', { errorCode: 'JOB_SCHEDULE_START_IN_PAST' });
    }
  }

  return {
    endpoints: {
      'GET /job-schedules': (call): ScheduleList => {
        const all = roundsOf(sessions.callerOf(call));
        const usual = listWindow(
          clock.now(),
          LIMITS.listDefaultPastDays,
          LIMITS.listDefaultFutureDays,
        );
        // Each bound falls back on its own, so a request may give just one of them. A bound that
        // is given but is no timestamp is refused rather than replaced.
        const edge = (name: 'from' | 'to'): number =>
          Date.parse(read(instant, call.query.get(name) ?? usual[name]));
        const [fromMs, toMs] = [edge('from'), edge('to')];
        if (toMs < fromMs || calendarDaysBetween(fromMs, toMs) > LIMITS.listMaxSpanDays) {
          throw new Refusal(400, 'no such span');
        }
        // The start of the window is included and its end is not, so two adjoining windows never
        // show a round twice. Conflicts are sought among the listed rounds alone.
        const schedules = all.filter((one) => startMs(one) >= fromMs && startMs(one) < toMs);
        return { schedules, conflicts: conflictPairs(schedules) };
      },

      'GET /job-schedules/pending-result': (call) =>
        roundsOf(sessions.callerOf(call)).filter((round) => needsResult(round, clock.now())),

      'GET /job-schedules/{id}': (call) => roundDetail(world, named(call)),

      'POST /job-schedules': (call) => {
        const caller = sessions.callerOf(call);
        const { jobTargetId, ...wanted } = read(CREATE, call.body);
        const job = jobOf(world, caller, jobTargetId);
        // Counted before the new round is added, so a user who has exactly the maximum is refused.
        if (roundsOf(caller).length >= LIMITS.maxSchedulesPerUser) {
          throw new Refusal(409, '面试日程太多了，请先删除一些');
        }
        const known = { id: randomUUID(), ownerId: job.ownerId, jobTargetId };
        // The blank round supplies whatever the request leaves out; `changed` then applies the
        // same rules as for an edit.
        const blank = bookedRound({ ...known, startAt: wanted.startAt }, clock.now());
        const round = changed(caller, blank, wanted);
        rounds.push(round);
        // Booking an interview moves a job forward from these two statuses; a job in any other
        // status stays where it is.
        if (job.status === 'WISHLIST' || job.status === 'APPLIED') {
          moveJob(job, 'INTERVIEWING', clock.now());
        }
        return saved(caller, round);
      },

      'PATCH /job-schedules/{id}': (call) => {
        const caller = sessions.callerOf(call);
        const round = named(call);
        const change = read(CHANGE, call.body);
        // Clients that announce the calendar capability get the stricter check; for the rest, past
        // and concluded rounds stay editable.
        if (call.headers['x-client-capabilities'] === SCHEDULE_CALENDAR_CAPABILITY) {
          checkMove(round, change);
        }
        return saved(caller, replace(round, changed(caller, round, change)));
      },

      'POST /job-schedules/{id}/result': (call) => {
        const before = named(call);
        const after = { ...before, ...read(OUTCOME, call.body) };
        // A result counts only for a round that is done. Cancelling a round resets its result, and
        // one sent for a round still SCHEDULED is dropped without an error.
        if (after.status !== 'DONE') after.result = 'PENDING';
        return { schedule: roundDetail(world, replace(before, after)) };
      },

      'DELETE /job-schedules/{id}': (call) => {
        // The lookup must yield the stored object: with an index of -1, splice would remove the
        // last round in the list.
        rounds.splice(rounds.indexOf(named(call)), 1);
      },

      'POST /job-schedules/parse-invite': (call) =>
        parseInvitation(world, sessions.callerOf(call), call.body),
    },
  } satisfies Area;
}
