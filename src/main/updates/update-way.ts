import type { Clock } from '#shared/time/clock';
import type { ForcedUpdateInfo, UpdatePolicy, UpdateReply } from '#shared/updates/update-state';
import type { TrayUpdateHint } from '../tray/tray';
import type { UpdateRecord } from './update-record';

export type CheckTrigger = 'startup' | 'manual' | 'periodic';

/** What the server is told of how updates go on installed copies. */
export type UpdateEvent =
  | [name: 'update_check', props: { trigger: CheckTrigger }]
  | [
      name: 'update_available_shown' | 'update_deferred' | 'update_skipped',
      props: { version: string },
    ]
  | [name: 'update_forced_shown', props: { version: string; minVersion: string; source: string }]
  | [name: 'update_install_clicked']
  | [name: 'update_install_success', props: { from: string; to: string }]
  | [name: 'update_error', props: { message: string }];

/** What all parts of updating share. */
export interface UpdateContext {
  readonly runningVersion: string;
  readonly clock: Clock;
  readonly record: UpdateRecord;
  track(...event: UpdateEvent): void;
  /** Tells the server, without the user's name in any path. */
  reportFailure(error: unknown): void;
  /** The Markdown that this installation carries for a version. */
  notesOf(version: string): string | null;
  offerInTray(hint: TrayUpdateHint): void;
}

/** How one kind of installation comes by a new version. What it can't do, it leaves out. */
export interface UpdateWay {
  /** Turning the checks on again begins with one. */
  readonly checksWhenTurnedOn?: boolean;
  /** At the start, and whenever the checks go on under another policy. */
  prepare?(policy: UpdatePolicy): Promise<void>;
  /** Never fails. */
  check(trigger: CheckTrigger): Promise<UpdateReply>;
  download?(): Promise<UpdateReply>;
  /** Begins the restart; a later failure comes as an event. */
  install?(): UpdateReply;
  /** Gives the demand as the pages get it. */
  takeDemand?(demand: ForcedUpdateInfo): Promise<ForcedUpdateInfo>;
  retryForced?(): Promise<boolean>;
  stop?(): void;
}

export const DONE = { ok: true } as const;

export const refusal = (error: string) => ({ ok: false, error }) as const;
