/*
 * Creates, lists and ends interviews, and tells clients what became of a creation request.
 * Interviews live in the world, while this area remembers request keys, the settings used and the
 * starting device. A creation is first matched to its key, then checked, then given room by
 * makeRoom, and only then stored. The exported helpers keep the ownership and takeover rules in
 * one place for other areas. Ending an interview stores a new record under the same id.
 */
import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type {
  ActiveSessionConflict,
  CreationReceipt,
  DeviceClass,
  GenerationReadiness,
  InterviewPage,
  InterviewRecord,
  InterviewSuggestions,
  RecentInterviewConfig,
} from '#shared/api/interview';
import { optionalText, read, record, text } from '../body';
import { wireTime } from '../clock';
import { ownRecord } from '../owned';
import type { Caller } from '../people/sessions';
import { type Area, type Call, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';
import { roundsOf } from './answers-rounds';
import { noteSessionOfJob } from './jobs-records';
import { selectedVersions } from './knowledge/selection';
import { SEED_RESUMES } from './resumes-seed';
import { noteSessionOfRound } from './schedule-records';

const MAX_RECENT_CONFIGS = 5;

/**
 * A plain object schema drops unknown keys, so what is remembered for suggestions is these
 * settings and not the rest of the request.
 */
const recentConfig = v.object({
  resumeId: v.string(),
  position: v.string(),
  positionCategory: v.string(),
  company: v.exactOptional(v.string()),
  jdContent: v.exactOptional(v.string()),
  round: v.string(),
  answerDepth: v.string(),
  answerTone: v.string(),
});

/** What is known under the request key of a creation. */
interface Creation {
  readonly userId: string;
  /**
   * Null when the key was closed before anything was created with it.
   */
  readonly interviewId: string | null;
  /** A closed key creates nothing any more, however late its request arrives. */
  closed: boolean;
}

export function interviews(world: World) {
  const { clock, sessions } = world;
  // Keyed by request key alone, so lookups go through creationOf, which compares the account.
  const creations = new Map<string, Creation>();
  const createdWith = new Map<string, RecentInterviewConfig>();
  const startedOn = new Map<string, DeviceClass>();

  // Repeating a request with the same key returns the interview already created, before the rest
  // of the body is looked at. Without a key, every request is a new creation.
  function create(call: Call): InterviewRecord {
    const caller = sessions.callerOf(call);
    const { body } = call;
    const requestKey = optionalText(body, 'requestKey');
    const earlier = requestKey === undefined ? undefined : creationOf(caller, requestKey);
    // Tested before the interview id, so a closed key is refused even if it did create something.
    if (earlier?.closed) throw new Refusal(409, 'this creation request was closed');
    // If that interview was deleted since, this refuses with 404 and doesn't create a second one.
    if (earlier?.interviewId) return interviewOf(world, caller, earlier.interviewId);

    const resumeId = text(body, 'resumeId');
    checkOwned(world.resumes, caller, resumeId, '简历不存在');
    checkOwned(world.jobTargets, caller, optionalText(body, 'jobTargetId'), '岗位不存在');
    checkOwned(world.rounds, caller, optionalText(body, 'jobScheduleId'), '日程不存在');
    // Worked out before makeRoom, but stored further down, once the new interview has an id.
    const versionIds = selectedVersions(world, caller, record(body).knowledgeSelection);
    const wanted = {
      position: text(body, 'position'),
      company: optionalText(body, 'company') ?? '',
      round: text(body, 'round'),
    };
    // The values are dropped; the calls are there to check them before makeRoom can end a running
    // interview.
    for (const member of ['positionCategory', 'answerDepth', 'answerTone']) text(body, member);
    // Has to come before the new interview is stored, or it would find that one as the active
    // interview.
    makeRoom(call, caller);

    const interview: InterviewRecord = {
      id: randomUUID(),
      userId: caller.profile.id,
      mode: 'LIVE',
      status: 'IN_PROGRESS',
      startedAt: wireTime(clock.now()),
      endedAt: null,
      durationSeconds: null,
      resumeId,
      ...wanted,
    };
    world.interviews.set(interview.id, interview);
    world.knowledge.selections.set(interview.id, versionIds);
    noteSessionOfJob(world, optionalText(body, 'jobTargetId'), interview.id);
    noteSessionOfRound(world, optionalText(body, 'jobScheduleId'), interview.id);
    // Read when a later creation conflicts with this interview, to say which kind of device holds
    // it.
    startedOn.set(interview.id, caller.deviceClass);
    createdWith.set(interview.id, read(recentConfig, body));
    if (requestKey !== undefined) {
      const { userId, id: interviewId } = interview;
      creations.set(requestKey, { userId, interviewId, closed: false });
    }
    return interview;
  }

  /** An account runs one interview at a time: another one ends only when the request names it. */
  function makeRoom(call: Call, caller: Caller): void {
    const active = [...world.interviews.values()].find(
      ({ userId, status }) => userId === caller.profile.id && status === 'IN_PROGRESS',
    );
    if (!active) return;
    const { takeover } = record(call.body);
    // The id has to match the interview active now. If the client saw A but B is running, B goes
    // on and the client gets TAKEOVER_TARGET_CHANGED.
    if (takeover !== undefined && text(takeover, 'interviewId') === active.id) {
      endInterview(world, active);
      // Makes refuseIfTakenOver turn away the device that held the interview before.
      world.takenOverBy.set(active.id, caller.deviceClass);
      return;
    }
    // The header changes just the error code; the creation is refused either way.
    const knowsTakeover = call.headers['x-client-capabilities'] === 'interview-takeover-v1';
    const conflict: ActiveSessionConflict = {
      activeInterviewId: active.id,
      activeDeviceClass: startedOn.get(active.id) ?? 'unknown',
      activeMode: active.mode,
      activeStartedAt: active.startedAt,
    };
    throw new Refusal(409, '已有面试正在进行', {
      errorCode: takeover
        ? 'TAKEOVER_TARGET_CHANGED'
        : knowsTakeover
          ? 'INTERVIEW_ACTIVE_ELSEWHERE'
          : 'INTERVIEW_ALREADY_ACTIVE',
      activeMode: active.mode,
      data: conflict,
    });
  }

  // Another account's key looks like an unknown one, so its receipt says NOT_FOUND.
  function creationOf(caller: Caller, requestKey: string): Creation | undefined {
    const creation = creations.get(requestKey);
    return creation?.userId === caller.profile.id ? creation : undefined;
  }

  // The order of the checks matters: no entry, then an entry without an interview, then an
  // interview that is gone. A key closed after its creation succeeded still reads as CREATED,
  // which tells the client that an interview exists.
  function receipt(requestKey: string, creation: Creation | undefined): CreationReceipt {
    const head = { protocolVersion: 1, requestKey } as const;
    if (!creation) return { ...head, state: 'NOT_FOUND', interview: null };
    if (!creation.interviewId) return { ...head, state: 'CANCELED', interview: null };
    const interview = world.interviews.get(creation.interviewId);
    if (!interview) return { ...head, state: 'DELETED', interview: null };
    return { ...head, state: 'CREATED', interview: { id: interview.id, status: interview.status } };
  }

  const endpoints: Endpoints = {
    'GET /interviews': (call): InterviewPage => {
      const caller = sessions.callerOf(call);
      const page = Number(call.query.get('page') ?? 1);
      const pageSize = Number(call.query.get('pageSize') ?? 20);
      const mode = call.query.get('mode');
      const found = [...world.interviews.values()]
        .filter(({ userId }) => userId === caller.profile.id)
        .filter((interview) => !mode || mode === 'ALL' || interview.mode === mode)
        .sort((one, other) => other.startedAt.localeCompare(one.startedAt));
      // Pages count from 1: page 2 of 20 takes the rows from index 20 up to, not including, 40.
      const data = found
        .slice((page - 1) * pageSize, page * pageSize)
        .map((row) => ({ _count: { qaRecords: roundsOf(world, row.id).length }, ...row }));
      // Without a mode, practices are listed but not counted.
      const counted = found.filter((interview) => mode || interview.mode === 'LIVE');
      // The total can be smaller than the list: 3 live interviews and 2 practices give 5 rows but
      // a total of 3 without a mode, and 5 with ALL.
      return { data, total: counted.length };
    },

    'GET /interviews/suggestions': (call): InterviewSuggestions => {
      const { profile } = sessions.callerOf(call);
      // Interviews that were there from the start were held with the first of those résumés.
      const resumeId = SEED_RESUMES.find(({ ownerId }) => ownerId === profile.id)?.id;
      // Newest first, which the lists below rely on. An interview that wasn't created through this
      // area has no remembered settings, so they are pieced together from its record.
      const configs = [...world.interviews.values()]
        .filter(({ userId, mode }) => userId === profile.id && mode === 'LIVE')
        .sort((one, other) => other.startedAt.localeCompare(one.startedAt))
        .map(
          ({ id, position, company, round }) =>
            createdWith.get(id) ?? { position, company, round, ...(resumeId && { resumeId }) },
        );
      // Runs parallel to configs, so an index means the same interview in both. The filter below
      // keeps a config only at the first index of its name, which is the latest use of that
      // position, company and round, even if depth or tone differ.
      const names = configs.map(({ position, company, round }) =>
        [position, company, round].join(),
      );
      // An empty or absent company turns into an empty array, which flatMap drops.
      return {
        positions: [...new Set(configs.map(({ position }) => position))],
        companies: [...new Set(configs.flatMap(({ company }) => company || []))],
        recentConfigs: configs
          .filter((_, index) => names.indexOf(names[index] ?? '') === index)
          .slice(0, MAX_RECENT_CONFIGS),
      };
    },

    'POST /interviews': create,

    'GET /interviews/creation-requests/{key}': (call): CreationReceipt => {
      const { key = '' } = call.params;
      return receipt(key, creationOf(sessions.callerOf(call), key));
    },

    'POST /interviews/creation-requests/{key}/close': (call): CreationReceipt => {
      const caller = sessions.callerOf(call);
      const { key = '' } = call.params;
      const userId = caller.profile.id;
      // An unknown key gets an entry that is closed from the start, so a creation arriving after
      // this is refused and the receipt says CANCELED.
      const creation = creationOf(caller, key) ?? { userId, interviewId: null, closed: true };
      creation.closed = true;
      // Needed for a new entry; an existing one is already in the map and was closed in place.
      creations.set(key, creation);
      return receipt(key, creation);
    },

    'PUT /interviews/{id}/end': (call): InterviewRecord => {
      const interview = interviewOf(world, sessions.callerOf(call), call.params.id ?? '');
      // Comes before the end: a taken-over interview is already completed, and endInterview would
      // just return it as if this device had ended it.
      refuseIfTakenOver(world, interview);
      return endInterview(world, interview, measuredSeconds(call.body));
    },

    'GET /knowledge/interviews/{id}/generation-readiness': (call): GenerationReadiness => {
      // Readiness depends on the status alone.
      const { id, status } = interviewOf(world, sessions.callerOf(call), call.params.id ?? '');
      const head = {
        protocolVersion: 1,
        interviewId: id,
        observedAt: wireTime(clock.now()),
      } as const;
      return status === 'IN_PROGRESS'
        ? { ...head, state: 'READY', reason: null }
        : { ...head, state: 'BLOCKED', reason: 'INTERVIEW_NOT_ACTIVE' };
    },
  };
  return { endpoints } satisfies Area;
}

/** Refuses an interview that isn't the caller's as one that isn't there. */
export function interviewOf(world: World, caller: Caller, id: string): InterviewRecord {
  // Ids are stored in lower case, so a path in capitals finds the same interview.
  const interview = world.interviews.get(id.toLowerCase());
  // The application compares these words to tell a deleted interview from other misses.
  if (interview?.userId !== caller.profile.id) throw new Refusal(404, '面试记录不存在');
  return interview;
}

/**
 * Ending twice is harmless: a completed interview comes back unchanged, with its first end time
 * and duration. Otherwise a changed copy replaces the stored record, so callers must go on with
 * the returned object, as the one they passed in still says IN_PROGRESS.
 */
export function endInterview(
  world: World,
  interview: InterviewRecord,
  measuredSeconds?: number,
): InterviewRecord {
  if (interview.status !== 'IN_PROGRESS') return interview;
  const now = world.clock.now();
  // Whole seconds, rounded down: 90.9 becomes 90. A measured value goes before this one, even when
  // it is 0.
  const lasted = Math.floor((now - Date.parse(interview.startedAt)) / 1000);
  const ended: InterviewRecord = {
    ...interview,
    status: 'COMPLETED',
    endedAt: wireTime(now),
    durationSeconds: measuredSeconds ?? lasted,
  };
  world.interviews.set(ended.id, ended);
  return ended;
}

/**
 * The entry is made by makeRoom when another creation ends this interview; an ordinary end leaves
 * none.
 */
export function refuseIfTakenOver(world: World, interview: InterviewRecord): void {
  const byDeviceClass = world.takenOverBy.get(interview.id);
  if (byDeviceClass) {
    throw new Refusal(409, '面试已转到其他设备', {
      errorCode: 'INTERVIEW_TAKEN_OVER',
      data: { byDeviceClass },
    });
  }
}

export function checkOwned(
  records: readonly { id: string; ownerId: string }[],
  caller: Caller,
  id: string | undefined,
  refusal: string,
): void {
  // An absent id means that the request names no such record, which is allowed; a given one has to
  // belong to the caller.
  if (id !== undefined) ownRecord(caller, records, id, refusal);
}

/** Both an end without a body and one that carries what the client measured are good. */
function measuredSeconds(body: unknown): number | undefined {
  if (body === undefined) return undefined;
  const seconds = record(body).nativeDurationSeconds;
  // Takes 0 and 90, refuses -1, 1.5, null and the string "90". Undefined passes through and lets
  // endInterview use the elapsed time.
  if (seconds === undefined || (Number.isInteger(seconds) && Number(seconds) >= 0)) {
    return seconds as number | undefined;
  }
  throw new Refusal(400, 'nativeDurationSeconds must be a whole number of seconds');
}
