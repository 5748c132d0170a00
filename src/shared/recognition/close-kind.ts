/** Why a provider's session closed without being asked to, in the order of the usage report. */
export const STT_CLOSE_KINDS = [
  'idleTimeout',
  'providerError',
  'abnormal',
  'watchdog',
  'sendFailed',
  'other',
] as const;

const STT_CLOSE_REPORT_ENABLED = true;
const MAX_REPORTED_CLOSES = 100_000;

/** The socket's close codes for an orderly end, and for a connection that just broke. */
const CLOSED_NORMALLY = 1000;
const CLOSED_ABNORMALLY = 1006;

export type SttCloseKind = (typeof STT_CLOSE_KINDS)[number];
export type SttCloses = Record<SttCloseKind, number>;

export function emptySttCloses(): SttCloses {
  return { idleTimeout: 0, providerError: 0, abnormal: 0, watchdog: 0, sendFailed: 0, other: 0 };
}

export function sttCloseKind(reason = ''): SttCloseKind {
  if (reason === 'watchdog') return 'watchdog';
  if (reason === 'send-failed') return 'sendFailed';
  if (reason.startsWith('task-failed-timeout:')) return 'idleTimeout';
  if (/^(?:task-failed|stream-b):/.test(reason)) return 'providerError';
  if (reason === 'socket-error' || reason === 'stream-b-unstable') return 'abnormal';
  const code = Number(/^close:(\d+)$/.exec(reason)?.[1] ?? CLOSED_NORMALLY);
  if (code === CLOSED_NORMALLY) return 'other';
  return code === CLOSED_ABNORMALLY ? 'abnormal' : 'providerError';
}

/** Whether a provider's error, by its code or its message, says that it waited too long. */
export function isSttTimeoutError(code: unknown, message: unknown): boolean {
  return [code, message].some(
    (text) => typeof text === 'string' && /timed?\s*out|within\s+\d+\s*ms/i.test(text),
  );
}

/** Only the kinds that happened; nothing when none did. */
export function sttClosesInReport(
  closes: SttCloses | undefined,
  enabled = STT_CLOSE_REPORT_ENABLED,
): Partial<SttCloses> | undefined {
  if (!enabled || !closes) return undefined;
  const counted = STT_CLOSE_KINDS.filter((kind) => closes[kind] > 0).map((kind) => [
    kind,
    Math.min(closes[kind], MAX_REPORTED_CLOSES),
  ]);
  return counted.length > 0 ? Object.fromEntries(counted) : undefined;
}
