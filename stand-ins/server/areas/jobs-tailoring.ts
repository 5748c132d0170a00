/*
 * Handles the life of a résumé rewritten for one job: proposing lines, saving the candidate's
 * verdicts, rephrasing and finalising. A generated version lives in the closure's list, while its
 * résumé entry is also pushed to the world's résumés; both hold the same object, which is how a
 * later call finds the version again. Verdicts change the lines alone until a save asks to
 * finalise, and then the lines are applied to the stored base and the job is pointed at the
 * result. Checks run before state is changed, so a refused save leaves the version as it was.
 */
import { randomUUID } from 'node:crypto';
import { parse } from 'node:path';
import * as v from 'valibot';
import {
  hasFinalText,
  rephraseRemaining,
  TAILOR_LINE_MAX,
  TAILOR_LINE_STATES,
  type TailoredResume,
  type TailorLine,
  unfilledLineIds,
} from '#shared/jobs/tailor';
import type { ParsedResume, Resume } from '#shared/resumes/resume';
import { joinPresent } from '#shared/text/join-present';
import { read, text } from '../body';
import { wireTime } from '../clock';
import { type Call, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';
import type { JobModel } from './jobs-model';
import { jobOf } from './jobs-records';
import { applyLines, proposeLines, wording } from './jobs-wording';
import { resumeOf } from './resumes';

const REPHRASE_LIMIT = 10;

const GENERATE = v.strictObject({ resumeId: v.string(), requestKey: v.pipe(v.string(), v.uuid()) });
const SAVE = v.strictObject({
  lines: v.array(
    v.strictObject({
      id: v.string(),
      state: v.picklist(TAILOR_LINE_STATES),
      edited: v.exactOptional(v.pipe(v.string(), v.maxLength(TAILOR_LINE_MAX))),
    }),
  ),
  finalize: v.optional(v.boolean()),
});

interface Tailoring {
  /** Its entry in the library. */
  resume: Resume;
  /**
   * Compared together with the job, so the same key sent for another job makes a new version.
   */
  requestKey: string;
  /** What the lines were proposed for; each finalising begins from it. */
  base: ParsedResume;
  lines: TailorLine[];
  finalizedAt: string | null;
}

/** Résumés rewritten for a job. */
export function tailoring(world: World, model: JobModel): Endpoints {
  const { sessions, clock } = world;
  const all: Tailoring[] = [];
  // Ids of jobs whose study is being awaited.
  const jobsAtWork = new Set<string>();

  function named(call: Call): Tailoring {
    const resume = resumeOf(world, sessions.callerOf(call), call.params.id);
    // Matched by object identity, so a résumé in the library that was not made here gets the 404.
    const found = all.find((one) => one.resume === resume);
    if (!found) throw new Refusal(404, '定制版不存在');
    return found;
  }

  function finalize(version: Tailoring): void {
    const { resume } = version;
    resume.parsedData = applyLines(version.base, version.lines);
    version.finalizedAt = wireTime(clock.now());
    // The job may have been deleted since; the version is still finalised then.
    const job = world.jobTargets.find(({ id }) => id === resume.jobTargetId);
    if (!job) return;
    job.defaultResumeId = resume.id;
    job.finalResumeIds.push(resume.id);
  }

  return {
    'POST /job-targets/{id}/tailor': async (call) => {
      const caller = sessions.callerOf(call);
      const job = jobOf(world, caller, call.params.id);
      const { resumeId, requestKey } = read(GENERATE, call.body);
      // A repeated request gets the version it already made, without another study. A request that
      // was refused stored nothing, so its key can be tried again.
      const earlier = all.find(
        (one) => one.requestKey === requestKey && one.resume.jobTargetId === job.id,
      );
      if (earlier) return sent(earlier);
      const source = resumeOf(world, caller, resumeId);
      if (jobsAtWork.has(job.id)) {
        throw new Refusal(409, 'already tailoring', { errorCode: 'TAILOR_IN_PROGRESS' });
      }
      // No await stands between the check and this line, so two requests cannot both pass. The id
      // is released when the study fails, too.
      jobsAtWork.add(job.id);
      const { jd, parsed } = await model
        .study(job, source)
        .finally(() => jobsAtWork.delete(job.id));

      const lines = proposeLines(jd, parsed);
      if (lines.length === 0) {
        throw new Refusal(
          409,
          '没读到做过什么、会什么，请在「工作经历」「专业技能」这样的标题下写上',
        );
      }
      const resume = {
        id: randomUUID(),
        ownerId: caller.profile.id,
        fileName: joinPresent([parse(source.fileName).name, job.company, job.position], '_'),
        parseStatus: 'COMPLETED' as const,
        parsedData: parsed,
        origin: 'TAILORED',
        baseResumeId: source.id,
        jobTargetId: job.id,
        createdAt: wireTime(clock.now()),
      };
      // The résumé and the base share one object at first. applyLines clones the base, so
      // finalising twice starts from the same originals.
      const version = { resume, requestKey, base: parsed, lines, finalizedAt: null };
      world.resumes.push(resume);
      all.push(version);
      return sent(version);
    },

    'GET /job-targets/tailored/{id}': (call) => sent(named(call)),

    'PUT /job-targets/tailored/{id}': (call) => {
      const version = named(call);
      const body = read(SAVE, call.body);
      // An unknown id refuses the whole save before a verdict is merged.
      for (const { id } of body.lines) lineOf(version, id);
      const lines = version.lines.map((line) => {
        const verdict = body.lines.find(({ id }) => id === line.id);
        // The old edit is dropped first: a line saved as EDITED with a text and then as ACCEPTED
        // must not keep that text. Lines the body leaves out stay as they are.
        const { edited: _, ...proposal } = line;
        return verdict ? { ...proposal, ...verdict } : line;
      });
      if (body.finalize) checkFinal(lines);
      // Must precede finalize, which reads the lines from the version.
      version.lines = lines;
      version.resume.updatedAt = wireTime(clock.now());
      if (body.finalize) finalize(version);
      return sent(version);
    },

    'POST /job-targets/tailored/{id}/rephrase': async (call) => {
      const version = named(call);
      await model.think();
      // Looked up after the wait, because a save in the meantime replaces the line objects.
      const line = lineOf(version, text(call.body, 'lineId'));
      if (line.section === 'skills') throw new Refusal(400, 'skills are only put in order');
      if (rephraseRemaining(version.lines, REPHRASE_LIMIT) === 0) {
        throw new Refusal(429, 'no rephrasing is left', { errorCode: 'REPHRASE_LIMIT' });
      }
      // Turn 0 was the first proposal, so rephrasing starts at 1. Working from the original keeps
      // a second placeholder from being added to the first.
      line.rephraseCount = (line.rephraseCount ?? 0) + 1;
      line.suggested = wording(line.original, line.rephraseCount);
      line.state = 'PENDING';
      delete line.edited;
      return sent(version);
    },
  };
}

function lineOf({ lines }: Tailoring, lineId: string): TailorLine {
  const line = lines.find(({ id }) => id === lineId);
  if (!line) throw new Refusal(400, `no line ${lineId}`);
  return line;
}

function checkFinal(lines: readonly TailorLine[]): void {
  const lineIds = unfilledLineIds(lines);
  if (lineIds.length > 0) {
    throw new Refusal(422, 'figures are missing', {
      errorCode: 'TAILOR_PLACEHOLDER_UNFILLED',
      lineIds,
    });
  }
  if (!hasFinalText(lines)) throw new Refusal(422, '至少采用一条，才能定稿');
}

function sent({ resume, lines, finalizedAt }: Tailoring): TailoredResume {
  const { id, fileName, baseResumeId = null, parsedData = {} } = resume;
  const tailor = { lines, finalizedAt };
  return { id, fileName, baseResumeId, parsedData, tailor, rephraseLimit: REPHRASE_LIMIT };
}
