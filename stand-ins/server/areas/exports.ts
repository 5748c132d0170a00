import { randomUUID } from 'node:crypto';
import { strToU8, zipSync } from 'fflate';
import * as v from 'valibot';
import { AIGC_EXPORT_NOTE } from '#shared/aigc/metadata';
import { isRandomUuid } from '#shared/base/uuid';
import type { AccountExportRecord } from '#shared/history/account-export';
import { DAY_MS } from '#shared/time/local-time';
import { read } from '../body';
import { wireTime } from '../clock';
import { type Owned, ownedBy, ownRecord } from '../owned';
import type { Caller } from '../people/sessions';
import { raw } from '../replies';
import { type Area, type Call, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';
import { roundsOf } from './answers-rounds';
import { qaRecordOf } from './history';

const QUEUED_MS = 1000;
const READY_AFTER_MS = 4000;
const KEPT_MS = 7 * DAY_MS;

const ExportRequest = v.strictObject({ requestKey: v.custom<string>(isRandomUuid) });

interface ExportJob {
  id: string;
  requestKey: string;
  createdAtMs: number;
  zip: Uint8Array;
  /** The data that was packed: once that has changed, the file isn't handed out any more. */
  source: string;
  revoked?: { failureCode: 'SOURCE_CHANGED' | null };
}

/** The data of an account, to take away. */
export function exports(world: World) {
  const { clock, sessions } = world;
  const jobs: Owned<ExportJob>[] = [];

  function begin(caller: Caller, requestKey: string): ExportJob {
    const data = dataOf(world, caller);
    const files = Object.entries(data).map(([name, content]) => [
      `${name}.json`,
      strToU8(JSON.stringify(content, null, 2)),
    ]);
    const job = {
      id: randomUUID(),
      ownerId: caller.profile.id,
      requestKey,
      createdAtMs: clock.now(),
      zip: zipSync({ 'README.txt': strToU8(AIGC_EXPORT_NOTE), ...Object.fromEntries(files) }),
      source: JSON.stringify(data),
    };
    jobs.push(job);
    return job;
  }

  function recordOf(caller: Caller, job: ExportJob): AccountExportRecord {
    const { id, createdAtMs, zip } = job;
    const createdAt = wireTime(createdAtMs);
    const record = {
      protocolVersion: 1,
      id,
      createdAt,
      expiresAt: wireTime(createdAtMs + KEPT_MS),
      byteSize: null,
      filename: null,
      failureCode: null,
    } as const;
    const ageMs = clock.now() - createdAtMs;
    if (ageMs >= KEPT_MS) return { ...record, state: 'EXPIRED' };
    if (job.source !== JSON.stringify(dataOf(world, caller))) {
      job.revoked ??= { failureCode: 'SOURCE_CHANGED' };
    }
    if (job.revoked) return { ...record, state: 'REVOKED', ...job.revoked };
    if (ageMs < READY_AFTER_MS) {
      return { ...record, state: ageMs < QUEUED_MS ? 'QUEUED' : 'PROCESSING' };
    }
    const filename = `quorvel-data-${id.slice(0, 8)}-${createdAt.slice(0, 10)}.zip`;
    return { ...record, state: 'READY', byteSize: zip.length, filename };
  }

  function asked(call: Call): [Caller, ExportJob] {
    const caller = sessions.callerOf(call);
    return [caller, ownRecord(caller, jobs, call.params.id, '导出申请不存在')];
  }

  const endpoints: Endpoints = {
    'POST /user/exports': (call) => {
      const caller = sessions.callerOf(call);
      const { requestKey } = read(ExportRequest, call.body);
      const earlier = jobs.find(
        (job) => job.ownerId === caller.profile.id && job.requestKey === requestKey,
      );
      return recordOf(caller, earlier ?? begin(caller, requestKey));
    },

    'GET /user/exports/{id}': (call) => recordOf(...asked(call)),

    'DELETE /user/exports/{id}': (call) => {
      const [caller, job] = asked(call);
      job.revoked ??= { failureCode: null };
      return recordOf(caller, job);
    },

    'GET /user/exports/{id}/download': (call) => {
      const [caller, job] = asked(call);
      if (recordOf(caller, job).state !== 'READY') throw new Refusal(409, '导出文件不可下载');
      return raw('application/zip', job.zip);
    },
  };

  const steer = {
    /** The exports of all users, the oldest first. */
    jobs: (): readonly ExportJob[] => jobs,
    finishPacking(): void {
      for (const job of jobs) job.createdAtMs -= READY_AFTER_MS;
    },
  };
  return { endpoints, steer } satisfies Area;
}

/** A file of the ZIP for each member. */
function dataOf(world: World, caller: Caller) {
  const aiGenerated = true;
  const { bases, documents, versions, facts } = world.knowledge;
  const interviews = [...world.interviews.values()]
    .filter(({ userId }) => userId === caller.profile.id)
    .map(({ report, ...interview }) => ({
      ...interview,
      report: report ? { ...report, aiGenerated } : null,
      qaRecords: roundsOf(world, interview.id).map((qa) => ({ ...qaRecordOf(qa), aiGenerated })),
    }));
  return {
    profile: caller.profile,
    resumes: ownedBy(caller, world.resumes),
    jobs: ownedBy(caller, world.jobTargets),
    schedule: ownedBy(caller, world.rounds),
    interviews,
    knowledge: {
      bases: ownedBy(caller, bases),
      documents: ownedBy(caller, documents),
      versions: ownedBy(caller, versions).map(({ id, document, number, content }) => ({
        id,
        documentId: document.id,
        number,
        content,
      })),
      facts: ownedBy(caller, facts),
    },
  };
}
