import { matchRoute, type RefusalDetails, type Route } from './routes';

/** Where a server takes commands from other processes: beside the API, not below it. */
export const STEERING_PATH = '/__steer';

/**
 * How a test moves the server: `steer.next('POST /auth/refresh').dropReply()`. The same verbs work
 * in the server's process, at once, and from another one, as promises.
 */
export interface Steering<Done> {
  /** Decides over one answer of a route, or of any with '*'. Several are used up in order. */
  next(route: Route | '*'): AnswerVerbs<Done>;
  /** Decides over all answers of a route that no `next` has decided, until `reset`. */
  always(route: Route | '*'): AnswerVerbs<Done>;
  /** Lets tokens, codes and pictures grow old. */
  passTime(ms: number): Done;
  /** The person signs in on another computer, which ends the session here. */
  signInElsewhere(phone: string): Done;
  /** Back to the first state, with an empty log. Tokens stay good. */
  reset(): Done;
}

export interface AnswerVerbs<Done> {
  /** Waits before anything else happens. */
  after(ms: number): AnswerVerbs<Done>;
  /** Does the work as ever; says something only behind `after`. */
  work(): Done;
  /** Succeeds with this data, without the work. */
  answer(data: unknown): Done;
  /** Fails, without the work. */
  refuse(status: number, details?: RefusalWords): Done;
  /** Does the work and cuts the connection in place of the reply. */
  dropReply(): Done;
  /** Cuts the connection, without the work. */
  cut(): Done;
  /** Never answers. */
  staySilent(): Done;
}

export type RefusalWords = RefusalDetails & { message?: string };

export type Outcome =
  | { kind: 'work' | 'drop-reply' | 'cut' | 'silence' }
  | { kind: 'answer'; data: unknown }
  | { kind: 'refuse'; status: number; details: RefusalWords };

export interface Decision {
  route: Route | '*';
  times: 'next' | 'always';
  afterMs: number;
  outcome: Outcome;
}

/** What a steering verb comes down to; it travels as JSON from another process. */
export type Command =
  | { do: 'decide'; decision: Decision }
  | { do: 'pass-time'; ms: number }
  | { do: 'sign-in-elsewhere'; phone: string }
  | { do: 'reset' };

export function steeringVerbs<Done>(run: (command: Command) => Done): Steering<Done> {
  const verbs = (head: Omit<Decision, 'outcome'>): AnswerVerbs<Done> => {
    const decide = (outcome: Outcome): Done =>
      run({ do: 'decide', decision: { ...head, outcome } });
    return {
      after: (ms) => verbs({ ...head, afterMs: ms }),
      work: () => decide({ kind: 'work' }),
      answer: (data) => decide({ kind: 'answer', data }),
      refuse: (status, details = {}) => decide({ kind: 'refuse', status, details }),
      dropReply: () => decide({ kind: 'drop-reply' }),
      cut: () => decide({ kind: 'cut' }),
      staySilent: () => decide({ kind: 'silence' }),
    };
  };
  return {
    next: (route) => verbs({ route, times: 'next', afterMs: 0 }),
    always: (route) => verbs({ route, times: 'always', afterMs: 0 }),
    passTime: (ms) => run({ do: 'pass-time', ms }),
    signInElsewhere: (phone) => run({ do: 'sign-in-elsewhere', phone }),
    reset: () => run({ do: 'reset' }),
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
