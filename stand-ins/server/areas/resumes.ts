/*
 * Keeps the résumés of each account and plays the slow reading of an uploaded file. An upload is
 * checked, stored as PENDING and answered before its reading is over; two timers on the world's
 * clock then take it through PARSING to COMPLETED or FAILED. What the file says waits in a WeakMap
 * under the record object itself, so a record has to be changed in place and never swapped for a
 * copy. Once a record has parsedData, later readings keep that instead of the file's contents.
 */
import { randomUUID } from 'node:crypto';
import { extname } from 'node:path';
import * as v from 'valibot';
import {
  anyResumeParsing,
  canReparse,
  type ParsedResume,
  type Resume,
} from '#shared/resumes/resume';
import { read, record } from '../body';
import { wireTime } from '../clock';
import { type Owned, ownedBy, ownRecord } from '../owned';
import type { Caller } from '../people/sessions';
import { type Area, type Call, Refusal } from '../routes';
import { textOfFile } from '../texts/file-text';
import type { World } from '../world';
import { readResume } from './resumes-reading';
import { CHINESE_RESUME, SEED_RESUMES } from './resumes-seed';

/**
 * Holds for the decoded bytes; the Base64 text of such a file is a third longer.
 */
const MAX_BYTES = 10 * 1024 * 1024;
const QUEUED_MS = 800;
const READING_MS = 1700;

/** The formats that are read, each with the bytes that such a file begins with. */
const SIGNATURES = new Map([
  ['pdf', '25504446'],
  ['docx', '504b'],
  ['doc', 'd0cf11e0'],
  ['jpg', 'ffd8'],
  ['jpeg', 'ffd8'],
  ['png', '89504e47'],
]);

/**
 * Decoding doesn't fail on characters that aren't Base64, as Buffer skips them. Such input is
 * noticed only when the first bytes are compared.
 */
const UPLOAD = v.strictObject({
  fileName: v.pipe(v.string(), v.nonEmpty(), v.maxLength(255)),
  fileBase64: v.pipe(
    v.string(),
    v.transform((text) => Buffer.from(text, 'base64')),
  ),
});

export function seedResumes(_nowMs: number) {
  // Cloned, because the endpoints change records in place and would otherwise alter the constants.
  return structuredClone(SEED_RESUMES);
}

export function resumeOf(world: World, caller: Caller, id: string | undefined): Owned<Resume> {
  return ownRecord(caller, world.resumes, id, '简历不存在');
}

/** The library of résumés. A file that holds no text, such as a picture, is read as the sample. */
export function resumes(world: World) {
  const { sessions, clock } = world;
  /** What the files say. One that is damaged or asks for a password is taken, and never read. */
  const contents = new WeakMap<Resume, ParsedResume>();

  const named = (call: Call) => resumeOf(world, sessions.callerOf(call), call.params.id);
  const sent = ({ ownerId: _, ...resume }: Owned<Resume>): Resume => resume;

  // Looks for the contents when the timer goes off, not when it is set, so a correction sent in
  // the meantime wins. Without either, the résumé ends as FAILED, however often this runs.
  function parse(resume: Resume): void {
    resume.parseStatus = 'PARSING';
    clock.setTimeout(() => {
      const parsed = resume.parsedData ?? contents.get(resume);
      resume.parseStatus = parsed ? 'COMPLETED' : 'FAILED';
      if (parsed) resume.parsedData = parsed;
      resume.updatedAt = wireTime(clock.now());
    }, READING_MS);
  }

  return {
    endpoints: {
      'GET /resumes/capabilities': (call) => {
        sessions.callerOf(call);
        return { formats: [...SIGNATURES.keys()], maxBytes: MAX_BYTES };
      },

      'GET /resumes': (call): Resume[] => ownedBy(sessions.callerOf(call), world.resumes),

      'GET /resumes/{id}': (call) => sent(named(call)),

      'POST /resumes/upload': async (call) => {
        const caller = sessions.callerOf(call);
        const { fileName, fileBase64: bytes } = read(UPLOAD, call.body);
        // Comes before the busy check, so a bad file gets its own refusal even while another is
        // being read. Neither refusal leaves a record behind.
        checkFile(fileName, bytes);
        if (anyResumeParsing(ownedBy(caller, world.resumes))) {
          throw new Refusal(429, 'another file is being read', { errorCode: 'RESUME_PARSE_BUSY' });
        }
        const resume: Owned<Resume> = {
          id: randomUUID(),
          ownerId: caller.profile.id,
          fileName,
          parseStatus: 'PENDING',
          createdAt: wireTime(clock.now()),
        };
        // No await stands between the busy check and this line, so an upload that arrives during
        // the await below already finds the record. The newest comes first.
        world.resumes.unshift(resume);
        const text = await textOfFile({ fileName, bytes }).catch(() => undefined);
        clock.setTimeout(() => parse(resume), QUEUED_MS);
        // There are three outcomes: a text is read, an empty one gives the sample, and undefined,
        // from a file that failed, leaves no entry and so leads to FAILED. The timer above can't
        // go off before this has run.
        if (text) contents.set(resume, readResume(text));
        else if (text === '') contents.set(resume, structuredClone(CHINESE_RESUME));
        return sent(resume);
      },

      'PUT /resumes/{id}/parsed': (call) => {
        const resume = named(call);
        // Replaces the former data as a whole: a field that isn't sent is gone.
        resume.parsedData = record(record(call.body).parsedData);
        resume.updatedAt = wireTime(clock.now());
        return sent(resume);
      },

      'POST /resumes/{id}/reparse': (call) => {
        const resume = named(call);
        if (!canReparse(resume)) {
          throw new Refusal(409, 'no file is kept', { errorCode: 'RESUME_REPARSE_UNAVAILABLE' });
        }
        // Skips the queue, and the answer doesn't wait for the result.
        parse(resume);
      },

      'DELETE /resumes/{id}': (call) => {
        const resume = named(call);
        // Needs the very object from the list. For a copy, indexOf would give -1 and splice would
        // remove the last résumé instead.
        world.resumes.splice(world.resumes.indexOf(resume), 1);
        for (const job of world.jobTargets) {
          if (job.defaultResumeId === resume.id) job.defaultResumeId = null;
          job.analyses = job.analyses.filter(({ resumeId }) => resumeId !== resume.id);
        }
      },
    },
  } satisfies Area;
}

function checkFile(fileName: string, bytes: Buffer): void {
  // "CV.PDF" gives "pdf"; a name without an extension gives no signature and is refused.
  const signature = SIGNATURES.get(extname(fileName).slice(1).toLowerCase());
  if (!signature) {
    throw new Refusal(415, 'unknown format', { errorCode: 'RESUME_FORMAT_UNSUPPORTED' });
  }
  if (bytes.length > MAX_BYTES) throw new Refusal(413, 'the file is too large');
  // Four bytes make eight hex digits, and some signatures are shorter: "ffd8ffe0" passes for a
  // jpg, whose signature is "ffd8".
  if (!bytes.toString('hex', 0, 4).startsWith(signature)) {
    throw new Refusal(422, 'the file is not what its name says', {
      errorCode: 'RESUME_PARSE_FAILED',
    });
  }
}
