import * as v from 'valibot';
import { isCanonicalUuid } from '#shared/base/uuid';

const Text = v.fallback(v.string(), '');
const Uuid = v.custom<string>(isCanonicalUuid);

/** A key of one of the pages' tables, such as "backend" or "new-grad". */
const Word = v.fallback(v.pipe(v.string(), v.regex(/^[a-z][a-z-]{1,15}$/)), '');

const ContextSchema = v.object({
  interviewId: Text,
  position: Text,
  company: Text,
  jd: Text,
  round: Text,
  answerDepth: Text,
  answerTone: Text,
  positionTrack: Word,
  seniority: Word,
  deviceMode: Word,
});

const StartSchema = v.pipe(
  v.object({
    ...ContextSchema.entries,
    token: Text,
    inputDeviceUid: Text,
    outputDeviceUid: Text,
    knowledge: v.optional(v.object({ protocolVersion: v.literal(1), ownerId: Uuid })),
    launchRequestKey: v.optional(Uuid),
  }),
  v.check(({ knowledge, interviewId }) => !knowledge || isCanonicalUuid(interviewId)),
);

/** What an interview is about, as pages may know it: never its token. */
export type InterviewContext = v.InferOutput<typeof ContextSchema>;

type Members = v.InferOutput<typeof StartSchema>;
type Optional = { [Name in keyof Members]?: Members[Name] | undefined };

/** What the launch page sends once the server has created the interview. */
export interface InterviewStartRequest extends Optional {
  interviewId: string;
  token: string;
  resumeId?: string;
}

export function readStartRequest(sent: unknown): InterviewStartRequest | undefined {
  const read = v.safeParse(StartSchema, sent);
  return read.success ? read.output : undefined;
}

export function contextOf(start: InterviewStartRequest): InterviewContext {
  return v.parse(ContextSchema, start);
}
