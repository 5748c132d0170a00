import { failureStatus } from '#shared/api/failure-status';
import type { UserProfile } from '#shared/api/session';
import { type TextKey, t } from '#shared/text/i18n';
import { type Clock, TIMED_OUT, within } from '#shared/time/clock';

/** Each of the two waits of a probe: for its first attempt, then for either of two. */
const PREFLIGHT_TIMEOUT_MS = 5000;

export const PREFLIGHT_OUTCOMES = [
  'pass',
  'pass-after-retry',
  'late-pass',
  'slow',
  'fail-http',
  'fail-network',
  'fail-auth',
] as const;

export const PREFLIGHT_DURATION_BUCKETS = [
  'under-1s',
  '1-3s',
  '3-5s',
  '5-10s',
  'over-10s',
] as const;

export const PREFLIGHT_LABELS: Readonly<Record<PreflightKey, TextKey>> = {
  server: 'interview.preflight.server',
  account: 'interview.preflight.account',
};

export type PreflightKey = 'server' | 'account';
type Outcome = (typeof PREFLIGHT_OUTCOMES)[number];

/** The outcome of one check before an interview: no user data, no text. */
export interface PreflightReport {
  check: PreflightKey;
  result: Outcome;
  duration: (typeof PREFLIGHT_DURATION_BUCKETS)[number];
}

/** One row of the system check. A slow one warns; only one that failed blocks the start. */
export interface PreflightCheck {
  key: PreflightKey;
  status: 'checking' | 'pass' | 'slow' | 'fail';
  detail?: string;
}

type Verdict = Omit<PreflightCheck, 'key'>;
type Account = Pick<UserProfile, 'nickname'> | null;

export interface PreflightOptions {
  clock: Clock;
  /** Gets each state of the row: the retry, the verdict, and a pass that comes after "slow". */
  onRow(row: PreflightCheck): void;
  onReport(report: PreflightReport): void;
}

/** What a check asks, and how it words what it hears. */
interface Check<Value> {
  key: PreflightKey;
  task(): Promise<Value>;
  answered(value: Value): Verdict;
  slow(): Verdict;
  unreachable: TextKey;
}

type Probe<Value> =
  | { kind: 'ok'; value: Value; retried: boolean }
  | { kind: 'error'; status: number | undefined }
  | { kind: 'slow'; late: Promise<Value> };

export function initialPreflightChecks(): PreflightCheck[] {
  return [
    { key: 'server', status: 'checking' },
    { key: 'account', status: 'checking' },
  ];
}

export function checkServer(health: () => Promise<unknown>, options: PreflightOptions) {
  return runCheck(options, {
    key: 'server',
    task: health,
    answered: () => ({ status: 'pass', detail: t('interview.preflight.connected') }),
    slow: slowResult,
    unreachable: 'interview.preflight.cannotConnect',
  });
}

/** `local` is the user as the page knew them before: good enough while the server is slow. */
export function checkAccount(
  loadAccount: () => Promise<Account>,
  local: Account,
  options: PreflightOptions,
) {
  return runCheck(options, {
    key: 'account',
    task: loadAccount,
    answered: describeAccount,
    slow: () => (local ? slowAccountResult(local) : slowResult()),
    unreachable: 'interview.preflight.accountFailed',
  });
}

export function preflightFailAction({ status }: PreflightCheck): 'retry' | undefined {
  return status === 'slow' || status === 'fail' ? 'retry' : undefined;
}

/** A tour of the floating window is only offered to somebody who has nothing else to worry about. */
export function floatingPreviewEligible(checks: readonly PreflightCheck[], account: Account) {
  return account !== null && checks.every(({ status }) => status === 'pass');
}

function preflightDurationBucket(ms: number): PreflightReport['duration'] {
  if (ms < 1000) return 'under-1s';
  if (ms < 3000) return '1-3s';
  if (ms < 5000) return '3-5s';
  return ms < 10_000 ? '5-10s' : 'over-10s';
}

function describeAccount(account: Account): Verdict {
  return account
    ? { status: 'pass', detail: account.nickname ?? '' }
    : { status: 'fail', detail: t('interview.preflight.notLoggedIn') };
}

function slowResult(): Verdict {
  return { status: 'slow', detail: t('interview.preflight.slow') };
}

function slowAccountResult(local: NonNullable<Account>): Verdict {
  const detail = t('interview.preflight.accountSlow', { detail: local.nickname ?? '' });
  return { status: 'slow', detail };
}

async function runCheck<Value>(options: PreflightOptions, check: Check<Value>): Promise<void> {
  const { clock, onRow, onReport } = options;
  const { key } = check;
  const beganMs = clock.now();
  const end = (result: Outcome, verdict: Verdict): void => {
    onReport({ check: key, result, duration: preflightDurationBucket(clock.now() - beganMs) });
    onRow({ key, ...verdict });
  };
  const fail = (result: Outcome, why: TextKey) => end(result, { status: 'fail', detail: t(why) });

  const found = await probe(check.task, clock, () =>
    onRow({ key, status: 'checking', detail: t('interview.preflight.retrying') }),
  );
  if (found.kind === 'ok') {
    end(found.retried ? 'pass-after-retry' : 'pass', check.answered(found.value));
  } else if (found.kind === 'slow') {
    end('slow', check.slow());
    found.late.then(
      (value) => end('late-pass', check.answered(value)),
      () => {
        // People have been told that they may start, and the start will say what is wrong.
      },
    );
  } else if (found.status === undefined) fail('fail-network', check.unreachable);
  else if (found.status === 401) fail('fail-auth', 'interview.preflight.loginExpired');
  else fail('fail-http', 'interview.preflight.unavailable');
}

/** An attempt that hangs isn't called off: a second one runs beside it, and the faster one wins. */
async function probe<Value>(
  task: () => Promise<Value>,
  clock: Clock,
  onRetry: () => void,
): Promise<Probe<Value>> {
  let status: number | undefined;
  const attempt = (): Promise<Value> =>
    task().catch((error: unknown) => {
      status = failureStatus(error) ?? status;
      throw error;
    });

  const first = attempt();
  try {
    const value = await within(clock, PREFLIGHT_TIMEOUT_MS, first);
    if (value !== TIMED_OUT) return { kind: 'ok', value, retried: false };
  } catch {
    // A server that has answered would say the same again.
    if (status !== undefined) return { kind: 'error', status };
  }

  onRetry();
  const either = Promise.any([first, attempt()]);
  try {
    const value = await within(clock, PREFLIGHT_TIMEOUT_MS, either);
    return value === TIMED_OUT
      ? { kind: 'slow', late: either }
      : { kind: 'ok', value, retried: true };
  } catch {
    return { kind: 'error', status };
  }
}
