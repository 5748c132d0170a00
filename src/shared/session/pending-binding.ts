import type { LoginProvider } from '#shared/api/session';

/** A form that would expire while the code is being typed isn't worth coming back to. */
const MARGIN_SECONDS = 15;

/**
 * A provider has vouched for somebody who still has to name a phone. Whoever leaves the form and
 * comes back goes on there. There is one such login at a time, whatever the provider.
 */
export class PendingBinding {
  #kept: { provider: LoginProvider; token: string; untilMs: number } | undefined;

  remember(provider: LoginProvider, token: string, expiresInSeconds: number, nowMs: number): void {
    this.#kept = { provider, token, untilMs: nowMs + (expiresInSeconds - MARGIN_SECONDS) * 1000 };
  }

  resume(provider: LoginProvider, nowMs: number): string | undefined {
    const kept = this.#kept;
    return kept?.provider === provider && nowMs < kept.untilMs ? kept.token : undefined;
  }

  clear(): void {
    this.#kept = undefined;
  }
}
