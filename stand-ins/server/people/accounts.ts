import { createHash, randomUUID } from 'node:crypto';
import type { UserProfile } from '#shared/api/session';
import type { Clock } from '#shared/time/clock';
import { wireTime } from '../clock';

export interface Account {
  readonly profile: UserProfile & { phone: string };
  /** Null for people who have only ever signed in by SMS code. */
  readonly password: string | null;
}

export class Accounts {
  readonly #byPhone = new Map<string, Account>();
  /** Phones whose account has left them: who signs in there next is somebody new. */
  readonly #givenUp = new Set<string>();

  constructor(private readonly clock: Clock) {}

  add(account: Account): void {
    this.#byPhone.set(account.profile.phone, account);
  }

  remove({ profile }: Account): void {
    this.#byPhone.delete(profile.phone);
    this.#givenUp.add(profile.phone);
  }

  /** Whether it still exists. */
  has(account: Account): boolean {
    return this.find(account.profile.phone) === account;
  }

  find(phone: string): Account | undefined {
    return this.#byPhone.get(phone);
  }

  findOrCreate(phone: string): Account {
    const known = this.#byPhone.get(phone);
    if (known) return known;
    const account: Account = {
      profile: {
        id: this.#givenUp.has(phone) ? randomUUID() : accountId(phone),
        phone,
        nickname: `用户${phone.slice(-4)}`,
        avatarUrl: null,
        wechatBound: false,
        alipayBound: false,
        douyinBound: false,
        createdAt: wireTime(this.clock.now()),
      },
      password: null,
    };
    this.add(account);
    return account;
  }
}

/** A UUID that follows from the phone number, so that an account is itself again after a restart. */
export function accountId(phone: string): string {
  const hex = createHash('sha256').update(`account ${phone}`).digest('hex');
  return [
    hex.slice(0, 8),
    hex.slice(8, 12),
    `8${hex.slice(13, 16)}`,
    `8${hex.slice(17, 20)}`,
    hex.slice(20, 32),
  ].join('-');
}
