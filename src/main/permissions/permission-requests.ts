import { shouldOfferRelaunch, watchSystemPrompt } from '#shared/permissions/mac-permission-recover';
import type { PermissionCheckResult, PermissionKind } from '#shared/permissions/permission';
import { permissionVerdict } from '#shared/permissions/verdict';
import type { Clock } from '#shared/time/clock';
import type { MediaPermissions } from './media-permissions';

type ResetRefusal =
  | 'sender-forbidden'
  | 'not-mac'
  | 'interview-active'
  | 'already-granted'
  | 'no-bundle-id'
  | 'reset-failed';

type ResetReply = { ok: true; granted: boolean } | { ok: false; reason: ResetRefusal };

interface PermissionRequestsOptions {
  readonly platform: string;
  readonly clock: Clock;
  readonly permissions: MediaPermissions;
  /** Brings the main window to the user and says there that a system prompt waits. */
  remind(prompt: { kind: 'microphone' | 'screen'; tracked: boolean }): void;
  /** Says in the main window that the microphone's prompt wasn't found. */
  giveUpOnPrompt(): void;
  /** Something runs that must not lose its microphone. */
  isBusy(): boolean;
  bundleId(): Promise<string | undefined>;
  resetMicrophone(bundleId: string): Promise<boolean>;
}

/** What the pages may ask about permissions. No answer fails: a page can't do anything about it. */
export class PermissionRequests {
  readonly #options: PermissionRequestsOptions;

  constructor(options: PermissionRequestsOptions) {
    this.#options = options;
  }

  check(kind: PermissionKind): PermissionCheckResult {
    try {
      return this.#options.permissions.check(kind);
    } catch {
      return permissionVerdict(this.#options.platform, kind, 'unknown');
    }
  }

  askMicrophone(): Promise<PermissionCheckResult> {
    const { clock, remind, giveUpOnPrompt } = this.#options;
    const willPrompt = this.#isUndecidedOnMac('microphone');
    const answer = this.#requestMicrophone();
    if (!willPrompt) return answer;
    return watchSystemPrompt(
      answer,
      {
        onPending: () => remind({ kind: 'microphone', tracked: true }),
        onTimeout: giveUpOnPrompt,
      },
      clock,
    );
  }

  /** The prompt for the screen only leads to the settings, so there is no answer to wait for. */
  async askScreen(): Promise<PermissionCheckResult> {
    const willPrompt = this.#isUndecidedOnMac('screen');
    const result = await this.#options.permissions
      .requestScreenAccess()
      .catch(() => this.check('screen'));
    if (willPrompt && !result.granted) this.#options.remind({ kind: 'screen', tracked: false });
    return result;
  }

  async resetMicrophone(): Promise<ResetReply> {
    const { platform, isBusy, bundleId, resetMicrophone } = this.#options;
    const refuse = (reason: ResetRefusal): ResetReply => ({ ok: false, reason });
    if (platform !== 'darwin') return refuse('not-mac');
    if (isBusy()) return refuse('interview-active');
    if (this.check('microphone').status === 'granted') return refuse('already-granted');
    const id = await bundleId();
    if (id === undefined) return refuse('no-bundle-id');
    if (!(await resetMicrophone(id))) return refuse('reset-failed');
    return { ok: true, granted: (await this.#requestMicrophone()).granted };
  }

  #isUndecidedOnMac(kind: PermissionKind): boolean {
    return this.#options.platform === 'darwin' && this.check(kind).status === 'not-determined';
  }

  #requestMicrophone(): Promise<PermissionCheckResult> {
    return this.#options.permissions.request('microphone').catch(() => this.check('microphone'));
  }
}

/** Says once for each visit to the screen-recording settings that a restart is still missing. */
export class RelaunchHint {
  readonly #platform: string;
  readonly #permissions: MediaPermissions;
  #hintedFor: number | undefined;

  constructor(platform: string, permissions: MediaPermissions) {
    this.#platform = platform;
    this.#permissions = permissions;
  }

  /** Whether to hint now that the user is back at the main window. */
  isDue(now: number): boolean {
    const settingsOpenedAt = this.#permissions.lastScreenSettingsOpenedAt;
    if (settingsOpenedAt === undefined || settingsOpenedAt === this.#hintedFor) return false;
    const { status } = this.#permissions.check('screen');
    if (!shouldOfferRelaunch({ platform: this.#platform, status, settingsOpenedAt, now })) {
      return false;
    }
    this.#hintedFor = settingsOpenedAt;
    return true;
  }
}
