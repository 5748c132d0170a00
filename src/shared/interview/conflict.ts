import { type DeviceClass, type InterviewMode, isInterviewMode } from '#shared/api/interview';
import { isRecord } from '#shared/base/is-record';
import { isCanonicalUuid } from '#shared/base/uuid';
import { calendarDaysBetween, clockText } from '#shared/time/local-time';

const DEVICE_CLASSES: readonly unknown[] = ['desktop', 'web', 'mobile', 'unknown'];

/** The session that the account has running elsewhere, as far as the server says it. */
export interface ConflictInfo {
  deviceClass?: DeviceClass;
  mode?: InterviewMode;
  startedAt?: string;
}

type ConflictCopyKey =
  'webLive' | 'webPractice' | 'desktopLive' | 'desktopPractice' | 'mobilePractice' | 'unknown';

/** When the other session began, in the words that people use for it; `time` is "HH:MM". */
type ConflictStart =
  | { kind: 'today' | 'yesterday'; time: string }
  | { kind: 'date'; month: number; day: number; time: string };

/** Reads what comes with the refusal of a launch. */
export function readConflictInfo(data: unknown): ConflictInfo | undefined {
  if (!isRecord(data)) return undefined;
  const { activeDeviceClass: device, activeMode: mode, activeStartedAt: startedAt } = data;
  const conflict: ConflictInfo = {
    ...(DEVICE_CLASSES.includes(device) && { deviceClass: device as DeviceClass }),
    ...(isInterviewMode(mode) && { mode }),
    ...(typeof startedAt === 'string' && !Number.isNaN(Date.parse(startedAt)) && { startedAt }),
  };
  return Object.keys(conflict).length > 0 ? conflict : undefined;
}

/** The interview elsewhere that a new launch may ask to end. */
export function conflictInterviewId(data: unknown): string | undefined {
  return isRecord(data)
    ? [data.activeInterviewId, data.interviewId].find(isCanonicalUuid)
    : undefined;
}

export function conflictCopyKey(conflict: ConflictInfo | undefined): ConflictCopyKey {
  const { deviceClass, mode } = conflict ?? {};
  if (!deviceClass || !mode) return 'unknown';
  if (deviceClass === 'web') return mode === 'LIVE' ? 'webLive' : 'webPractice';
  if (deviceClass === 'desktop') return mode === 'LIVE' ? 'desktopLive' : 'desktopPractice';
  // Phones have no live interviews of their own.
  return deviceClass === 'mobile' && mode === 'PRACTICE' ? 'mobilePractice' : 'unknown';
}

export function conflictStartedAt(
  startedAt: string | undefined,
  nowMs: number,
): ConflictStart | undefined {
  const start = new Date(startedAt ?? '');
  if (Number.isNaN(start.getTime())) return undefined;
  const time = clockText(start);
  const daysBack = calendarDaysBetween(start, nowMs);
  // The server's clock may be ahead of ours.
  if (daysBack <= 0) return { kind: 'today', time };
  if (daysBack === 1) return { kind: 'yesterday', time };
  return { kind: 'date', month: start.getMonth() + 1, day: start.getDate(), time };
}
