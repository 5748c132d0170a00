/*
 * Hands out random secrets and later decides whether one opens a given provider and channel.
 * Issued passes stay in the memory of this instance, so no other instance knows them. Both the
 * issue and the check read the injected clock, which lets a test move time.
 */
import { randomBytes } from 'node:crypto';
import type { SttChannel } from '#shared/audio/channel';
import type { SttProvider } from '#shared/recognition/credentials';
import type { Clock } from '#shared/time/clock';
import { Refusal } from '../routes';

const LIFE_MS = { 'stream-a': 30 * 60_000, 'stream-b': 5 * 60_000 };

/** The secrets that open a provider's socket for a while: tokens, and signatures of addresses. */
export class Passes {
  readonly #clock: Clock;
  readonly #issued = new Map<string, { scope: string; expiresAtMs: number }>();

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  issue(provider: SttProvider, channel: SttChannel): { secret: string; expiresAt: number } {
    const secret = randomBytes(18).toString('base64url');
    const expiresAtMs = this.#clock.now() + LIFE_MS[provider];
    this.#issued.set(secret, { scope: `${provider}/${channel}`, expiresAtMs });
    // Rounded down to whole seconds for the caller, while the check compares exact milliseconds:
    // 61,999 becomes 61.
    return { secret, expiresAt: Math.floor(expiresAtMs / 1000) };
  }

  check(secret: string | null | undefined, provider: SttProvider, channel: SttChannel): void {
    const pass = this.#issued.get(secret ?? '');
    // A missing secret and one for another provider or channel get the same answer.
    if (pass?.scope !== `${provider}/${channel}`) throw new Refusal(401, 'unknown credential');
    if (this.#clock.now() >= pass.expiresAtMs) throw new Refusal(403, 'the credential has expired');
  }

  expireAll(): void {
    // The entries stay, so an expired secret gives 403 and not the 401 of an unknown one.
    for (const pass of this.#issued.values()) pass.expiresAtMs = 0;
  }
}
