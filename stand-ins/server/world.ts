import type { DeviceClass } from '#shared/api/interview';
import type { Clock } from '#shared/time/clock';
import type { StoredRound } from './areas/answers-rounds';
import { seedQas } from './areas/history-seed';
import { seedInterviews } from './areas/interviews-seed';
import { seedJobTargets } from './areas/jobs-seed';
import { seedKnowledge } from './areas/knowledge/seed';
import { seedResumes } from './areas/resumes';
import { seedRounds } from './areas/schedule-seed';
import { Accounts } from './people/accounts';
import { Captchas } from './people/captchas';
import { Sessions } from './people/sessions';
import { SmsCodes } from './people/sms-codes';
import { SEED_ACCOUNT } from './seed';

/** Where the server can be reached, for the addresses that it hands out. */
export interface Addresses {
  /** For example "http://127.0.0.1:5390". */
  origin(): string;
  /** The same server over TLS, also when the API is spoken without. */
  secureOrigin(): Promise<string>;
}

/**
 * All that several areas know; the area that owns a kind of record gives it its form and its seed.
 * What only one area needs, that area keeps by itself.
 */
export interface World extends Addresses {
  /** Its timers end with this world, at a reset or when the server closes. */
  readonly clock: Clock;
  readonly accounts: Accounts;
  readonly sessions: Sessions;
  readonly captchas: Captchas;
  readonly smsCodes: SmsCodes;
  readonly resumes: ReturnType<typeof seedResumes>;
  readonly jobTargets: ReturnType<typeof seedJobTargets>;
  readonly rounds: ReturnType<typeof seedRounds>;
  /** How many invitations the server has read, by person and day. */
  readonly inviteParses: Map<string, number>;
  readonly interviews: Map<string, ReturnType<typeof seedInterviews>[number]>;
  /** The stored questions and answers of all interviews. */
  readonly qas: StoredRound[];
  /** The newest heartbeat of each interview. */
  readonly lastBeats: Map<string, { sequence: number; paused: boolean }>;
  /** The device in whose favour an interview was ended, by interview. */
  readonly takenOverBy: Map<string, DeviceClass>;
  readonly knowledge: ReturnType<typeof seedKnowledge>;
}

export function createWorld(clock: Clock, tokenKey: Buffer, addresses: Addresses): World {
  const nowMs = clock.now();
  const interviews = seedInterviews(nowMs);
  const accounts = new Accounts(clock);
  accounts.add(structuredClone(SEED_ACCOUNT));
  const captchas = new Captchas(clock);
  return {
    ...addresses,
    clock,
    accounts,
    sessions: new Sessions(clock, accounts, tokenKey),
    captchas,
    smsCodes: new SmsCodes(clock, captchas),
    resumes: seedResumes(nowMs),
    jobTargets: seedJobTargets(nowMs),
    rounds: seedRounds(nowMs),
    inviteParses: new Map(),
    interviews: new Map(interviews.map((one) => [one.id, one])),
    qas: seedQas(interviews),
    lastBeats: new Map(),
    takenOverBy: new Map(),
    knowledge: seedKnowledge(nowMs),
  };
}
