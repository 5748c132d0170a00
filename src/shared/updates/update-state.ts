/** Where the update of the application stands. A forced one stays so until the next start. */
export type UpdateStage =
  'idle' | 'checking' | 'available' | 'downloading' | 'downloaded' | 'failed' | 'forced';

export type UpdateErrorStage = 'check' | 'download' | 'install';

export const VALID_POLICIES = ['auto', 'check-only', 'off'] as const;
export type UpdatePolicy = (typeof VALID_POLICIES)[number];

export type UpdateReply = { ok: true } | { ok: false; error: string };

/** The update on offer. */
export interface UpdateInfo {
  version: string;
  /** Markdown. */
  releaseNotes: string | null;
  /** Bytes to download. */
  size?: number | undefined;
  releaseDate?: string | undefined;
  /** Windows only: there the user downloads and installs it himself. */
  manualDownloadUrl?: string | undefined;
  /** Windows only: this copy came from the installer, not out of an archive. */
  windowsInstalled?: boolean | undefined;
}

export interface UpdateProgress {
  percent: number;
  transferred: number;
  total: number;
  bytesPerSecond: number;
}

/** An update without which the application can't be used any longer. */
export interface ForcedUpdateInfo {
  version: string;
  reason: string;
  minVersion: string;
  /** What the button says. */
  cta: string;
  source: string;
  manualDownloadUrl?: string | undefined;
  windowsInstalled?: boolean | undefined;
}

export type ForcedDownloadFailure = 'stalled' | 'error';

/** All that the core knows of updates, for a page that comes late. */
export interface UpdateState {
  stage: UpdateStage;
  info: UpdateInfo | null;
  /** The update on offer has been downloaded. */
  downloaded: boolean;
  progress: UpdateProgress | null;
  error: string | null;
  errorStage: UpdateErrorStage | null;
  forced: ForcedUpdateInfo | null;
  forcedDownloadFailed: ForcedDownloadFailure | null;
}

/** A forced update stays forced, whatever else is heard of it. */
export function nextUpdateStage(current: UpdateStage, wanted: UpdateStage): UpdateStage {
  return current === 'forced' ? current : wanted;
}

/** What was going on when an update failed without saying at what. */
export function classifyUpdaterError(facts: {
  stage: UpdateStage;
  installRequested?: boolean;
}): UpdateErrorStage {
  const { stage, installRequested } = facts;
  if (installRequested || stage === 'downloaded') return 'install';
  return stage === 'downloading' || stage === 'available' ? 'download' : 'check';
}
