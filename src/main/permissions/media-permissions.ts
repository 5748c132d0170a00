import { shouldRegisterScreen } from '#shared/permissions/mac-permission-recover';
import type {
  PermissionCheckResult,
  PermissionKind,
  PermissionStatus,
} from '#shared/permissions/permission';
import { GRANTED, isGuarded, permissionVerdict } from '#shared/permissions/verdict';

/** What the operating system offers, as far as permissions go. */
interface PermissionSystem {
  readonly platform: string;
  now(): number;
  statusOf(kind: PermissionKind): PermissionStatus;
  /** Shows the system's prompt while the user hasn't decided yet, and waits for the answer. */
  ask(kind: 'microphone' | 'camera'): Promise<unknown>;
  /** Looks at the screens once: macOS then lists the application for screen recording. */
  touchScreens(): Promise<unknown>;
  openLink(url: string): Promise<unknown>;
}

/** The systems' own links to their settings pages; a system without an entry has no such page. */
type SettingsLinks = Readonly<Record<string, string | undefined>>;

const MAC_PRIVACY = 'x-apple.systempreferences:com.apple.preference.security';

const PERMISSION_SETTINGS: Readonly<Record<PermissionKind, SettingsLinks>> = {
  screen: { darwin: `${MAC_PRIVACY}?Privacy_ScreenCapture` },
  microphone: {
    darwin: `${MAC_PRIVACY}?Privacy_Microphone`,
    win32: 'ms-settings:privacy-microphone',
  },
  camera: { darwin: `${MAC_PRIVACY}?Privacy_Camera`, win32: 'ms-settings:privacy-webcam' },
};

const SOUND_SETTINGS_URL: SettingsLinks = {
  darwin: 'x-apple.systempreferences:com.apple.preference.sound',
  win32: 'ms-settings:sound',
};

/**
 * Reads and requests the media permissions, and remembers for this run what the user was asked
 * about screen recording: macOS itself doesn't tell "never asked" from "denied".
 */
export class MediaPermissions {
  readonly #system: PermissionSystem;
  #screenAsked = false;
  #screenSettingsOpenedAt: number | undefined;

  constructor(system: PermissionSystem) {
    this.#system = system;
  }

  get wasScreenAskedThisRun(): boolean {
    return this.#screenAsked;
  }

  /** When the application last registered for screen recording or opened its settings. */
  get lastScreenSettingsOpenedAt(): number | undefined {
    return this.#screenSettingsOpenedAt;
  }

  check(kind: PermissionKind): PermissionCheckResult {
    const { platform } = this.#system;
    if (!isGuarded(platform, kind)) return GRANTED;
    return permissionVerdict(platform, kind, this.#system.statusOf(kind));
  }

  /** Only macOS has a prompt that an application can raise, and none for the screen. */
  async request(kind: PermissionKind): Promise<PermissionCheckResult> {
    if (this.#system.platform === 'darwin' && kind !== 'screen') {
      await this.#system.ask(kind).catch(() => {});
    }
    return this.check(kind);
  }

  async requestScreenAccess(): Promise<PermissionCheckResult> {
    const before = this.check('screen');
    if (this.#system.platform !== 'darwin') return before;
    this.#screenAsked = true;
    if (shouldRegisterScreen(before.status)) {
      this.#screenSettingsOpenedAt = this.#system.now();
      await this.#registerForScreen();
    }
    return this.check('screen');
  }

  async openPermissionSettings(kind: PermissionKind): Promise<void> {
    if (this.#system.platform === 'darwin' && kind === 'screen') {
      this.#screenSettingsOpenedAt = this.#system.now();
      this.#screenAsked = true;
      if (this.#mayBeUnregistered()) await this.#registerForScreen();
    }
    await this.#open(PERMISSION_SETTINGS[kind]);
  }

  openSoundSettings(): Promise<void> {
    return this.#open(SOUND_SETTINGS_URL);
  }

  /** Also when the status can't be read: the way to the settings must stay open. */
  #mayBeUnregistered(): boolean {
    try {
      return shouldRegisterScreen(this.check('screen').status);
    } catch {
      return true;
    }
  }

  async #registerForScreen(): Promise<void> {
    await this.#system.touchScreens().catch(() => {});
  }

  async #open(links: SettingsLinks): Promise<void> {
    const link = links[this.#system.platform];
    if (link !== undefined) await this.#system.openLink(link).catch(() => {});
  }
}
