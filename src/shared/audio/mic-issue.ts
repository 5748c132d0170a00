import { isRecord } from '#shared/base/is-record';

/** How often the core looks after the devices that it hears. */
export const MIC_POLL_MS = 3000;
/** How long the notice stays that it works again. */
export const MIC_RECOVERED_NOTICE_MS = 3000;

export type MicIssueKind = 'not-found' | 'failed';

/** Sent whenever the reason changes for which the candidate isn't heard. */
export interface MicIssue {
  issue: MicIssueKind | null;
  /** The issue has gone because the microphone is back. */
  recovered: boolean;
}

export function micIssueAfterOpen(inputOk: boolean, inputDeviceCount: number): MicIssueKind | null {
  if (inputOk) return null;
  return inputDeviceCount <= 0 ? 'not-found' : 'failed';
}

/** An issue that the person has dismissed shrinks to a dot. */
export function micIssueView(
  issue: MicIssueKind | null,
  dismissed: ReadonlySet<MicIssueKind>,
): 'banner' | 'dot' | null {
  if (!issue) return null;
  return dismissed.has(issue) ? 'dot' : 'banner';
}

export function parseMicIssue(data: unknown): MicIssue | null {
  if (!isRecord(data)) return null;
  const { issue, recovered } = data;
  if (issue !== null && issue !== 'not-found' && issue !== 'failed') return null;
  return { issue, recovered: recovered === true };
}
