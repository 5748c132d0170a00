import type { InterviewRecord } from '#shared/api/interview';
import type { Clock } from '#shared/time/clock';
import { Accounts } from './people/accounts';
import { Captchas } from './people/captchas';
import { Sessions } from './people/sessions';
import { SEED_ACCOUNT, SEED_JOB_TARGETS, SEED_RESUMES, SEED_ROUNDS, seedInterviews } from './seed';

/** All that the server knows. What only one area needs, that area keeps by itself. */
export interface World {
  readonly clock: Clock;
  readonly accounts: Accounts;
  readonly sessions: Sessions;
  readonly captchas: Captchas;
  readonly resumes: { id: string; ownerId: string; fileName: string }[];
  readonly jobTargets: { id: string; ownerId: string; company: string; position: string }[];
  readonly rounds: { id: string; ownerId: string; jobTargetId: string; roundLabel: string }[];
  readonly interviews: Map<string, InterviewRecord>;
}

export function createWorld(clock: Clock, tokenKey: Buffer): World {
  const accounts = new Accounts(clock);
  accounts.add(SEED_ACCOUNT);
  return {
    clock,
    accounts,
    sessions: new Sessions(clock, accounts, tokenKey),
    captchas: new Captchas(clock),
    resumes: [...SEED_RESUMES],
    jobTargets: [...SEED_JOB_TARGETS],
    rounds: [...SEED_ROUNDS],
    interviews: new Map(seedInterviews(clock.now()).map((one) => [one.id, one])),
  };
}
