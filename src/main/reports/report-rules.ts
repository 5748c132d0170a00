import type { ClientErrorReport } from '#shared/api/system';
import { withoutUserNames } from '#shared/reports/console-report';
import { withInternalMark } from '#shared/reports/internal-run';
import { withoutTokens } from '#shared/session/without-tokens';

/** One failure that repeats itself is reported once in this time. */
const DEDUP_MS = 1000;
const REMEMBERED_MAX = 1000;
const MESSAGE_MAX = 512;
const STACK_MAX = 10 * 1024;
/** Messages of one failure often differ only in their tails: a path, an id, a number. */
const KEY_MESSAGE_MAX = 64;

/** What a caller knows of a failure; the rest is the same for the whole run. */
export type ErrorReport = Omit<ClientErrorReport, 'platform' | 'appVersion'>;

/** Remembers what was sent lately, so that a failure in a loop doesn't flood the server. */
export class RecentReports {
  readonly #sentMs = new Map<string, number>();

  admit({ kind, message }: Pick<ErrorReport, 'kind' | 'message'>, nowMs: number): boolean {
    const key = `${kind}:${message.slice(0, KEY_MESSAGE_MAX)}`;
    const last = this.#sentMs.get(key);
    if (last !== undefined && nowMs - last < DEDUP_MS) return false;
    this.#sentMs.set(key, nowMs);
    if (this.#sentMs.size > REMEMBERED_MAX) this.#forgetBefore(nowMs - 10 * DEDUP_MS);
    return true;
  }

  #forgetBefore(timeMs: number): void {
    for (const [key, sentMs] of this.#sentMs) if (sentMs < timeMs) this.#sentMs.delete(key);
  }
}

/** Anything can be thrown; a report needs a text. */
export function describeThrown(thrown: unknown): { message: string; stack?: string } {
  if (thrown instanceof Error) {
    const message = plainText(thrown.message || thrown.name);
    return thrown.stack === undefined ? { message } : { message, stack: thrown.stack };
  }
  if (typeof thrown === 'string') return { message: thrown };
  return { message: jsonText(thrown) ?? plainText(thrown) };
}

interface SenderFacts {
  platform: string;
  appVersion: string;
  internal: boolean;
}

/** The record as it is sent. Tokens go before anything is cut, since half a token has no shape. */
export function clientReport(report: ErrorReport, facts: SenderFacts): ClientErrorReport {
  const context = withInternalMark(report.context, facts.internal);
  return {
    kind: report.kind,
    message: withoutUserNames(withoutTokens(report.message)).slice(0, MESSAGE_MAX),
    ...(report.stack !== undefined && {
      stack: withoutUserNames(withoutTokens(report.stack)).slice(0, STACK_MAX),
    }),
    ...(context && { context }),
    ...(report.userId !== undefined && { userId: report.userId }),
    platform: facts.platform,
    appVersion: facts.appVersion,
  };
}

function jsonText(value: unknown): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    return undefined;
  }
}

function plainText(value: unknown): string {
  try {
    return String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}
