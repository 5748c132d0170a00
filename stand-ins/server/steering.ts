import type { LoginResult } from '#shared/api/session';
import { matchRoute, type RefusalDetails, type Route } from './routes';

/** How a test moves the server: `steer.next('POST /auth/refresh').dropReply()`. */
export interface Steering {
  /** Decides over one answer of a route, or of any with '*'. Several are used up in order. */
  next(route: Route | '*'): AnswerVerbs;
  /** Decides over all answers of a route that no `next` has decided, until `reset`. */
  always(route: Route | '*'): AnswerVerbs;
  /** Lets tokens, codes and pictures grow old. */
  passTime(ms: number): void;
  /** A session for an installation, without a request. An unknown phone gets an empty account. */
  signIn(phone: string, device: string): LoginResult;
  /** The person signs in on another computer, which ends the session here. */
  signInElsewhere(phone: string): void;
  /** Back to the first state, with an empty log. Tokens stay good. */
  reset(): void;
}

export interface AnswerVerbs {
  /** Waits before anything else happens. */
  after(ms: number): AnswerVerbs;
  /** Waits for the test itself: what has to happen first then does, however slow the machine is. */
  until(cue: Cue): AnswerVerbs;
  /** Does the work as ever; says something only behind `after` or `until`. */
  work(): void;
  /** Does the work, and sends its streamed reply with this trouble. */
  stream(trouble: StreamTrouble): void;
  /** Succeeds with this data, or gives this `Reply`, without the work. */
  answer(data: unknown, trouble?: StreamTrouble): void;
  /** Fails, without the work. */
  refuse(status: number, details?: RefusalWords): void;
  /** Does the work and cuts the connection in place of the reply. */
  dropReply(): void;
  /** Cuts the connection, without the work. */
  cut(): void;
  /** Never answers. */
  staySilent(): void;
}

export interface Cue {
  readonly given: Promise<void>;
  give(): void;
}

export function newCue(): Cue {
  let give = (): void => {};
  const given = new Promise<void>((resolve) => {
    give = resolve;
  });
  return { given, give };
}

export interface StreamTrouble {
  /** The wait before each chunk, in place of the stream's own pauses; 0 for all at once. */
  everyMs?: number;
  /** Each chunk comes as two, parted within its first character of several bytes. */
  splitCharacters?: boolean;
  /** After so many chunks the connection is cut, stays silent, or ends as if all were said. */
  breakOff?: { after: number; by: 'cut' | 'silence' | 'end' };
}

type RefusalWords = RefusalDetails & { message?: string };

export type Outcome =
  | { kind: 'work'; trouble?: StreamTrouble }
  | { kind: 'drop-reply' | 'cut' | 'silence' }
  | { kind: 'answer'; data: unknown; trouble: StreamTrouble }
  | { kind: 'refuse'; status: number; details: RefusalWords };

export interface Decision {
  route: Route | '*';
  times: 'next' | 'always';
  afterMs: number;
  cue?: Cue;
  outcome: Outcome;
}

/** The verbs that decide over answers. */
export function answerVerbs(take: (decision: Decision) => void): Pick<Steering, 'next' | 'always'> {
  const verbs = (head: Omit<Decision, 'outcome'>): AnswerVerbs => {
    const decide = (outcome: Outcome): void => take({ ...head, outcome });
    return {
      after: (ms) => verbs({ ...head, afterMs: ms }),
      until: (cue) => verbs({ ...head, cue }),
      work: () => decide({ kind: 'work' }),
      stream: (trouble) => decide({ kind: 'work', trouble }),
      answer: (data, trouble = {}) => decide({ kind: 'answer', data, trouble }),
      refuse: (status, details = {}) => decide({ kind: 'refuse', status, details }),
      dropReply: () => decide({ kind: 'drop-reply' }),
      cut: () => decide({ kind: 'cut' }),
      staySilent: () => decide({ kind: 'silence' }),
    };
  };
  return {
    next: (route) => verbs({ route, times: 'next', afterMs: 0 }),
    always: (route) => verbs({ route, times: 'always', afterMs: 0 }),
  };
}

/** Takes the decision that holds for a request out of the list, or gives null for the usual work. */
export function takeDecision(decisions: Decision[], method: string, path: string): Decision | null {
  const fits = ({ route }: Decision): boolean =>
    route === '*' || matchRoute(route, method, path) !== null;
  const next = decisions.findIndex((one) => one.times === 'next' && fits(one));
  if (next >= 0) return decisions.splice(next, 1)[0] ?? null;
  return decisions.findLast((one) => one.times === 'always' && fits(one)) ?? null;
}
