import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';

/** How one run of the application is started. The launcher hands it over in the environment. */
export interface ShellSettings {
  /** The system that the application finds itself on, which may be played. */
  platform: NodeJS.Platform;
  /** The folder that holds the application's `package.json` and its `dist`. */
  appDir: string;
  packaged: boolean;
  userDataDir: string;
  /** SHA-256 of the public keys, in Base64, whose certificates the pages accept. */
  trustedKeys: string[];
  /** For tests: the pages can be connected to, and no window shows on a screen. */
  debuggable: boolean;
  /** WAV files in place of real devices. Both play once, from the microphone's opening on. */
  sound?: { microphone: string; speakers: string } | undefined;
  /** The application does without the browser's HTTP cache. */
  withoutCache?: boolean;
}

export const SETTINGS_VARIABLE = 'QUORVEL_SHELL_SETTINGS';

export interface AppManifest {
  name: string;
  productName?: string;
  version: string;
}

export function readManifest(appDir: string): AppManifest {
  return JSON.parse(readFileSync(join(appDir, 'package.json'), 'utf8')) as AppManifest;
}

export function defaultUserDataDir(manifest: AppManifest): string {
  const name = manifest.productName ?? manifest.name;
  return join(process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config'), name);
}

/** Without a launcher, the entry that Node was started with tells which application this is. */
export function readSettings(env: NodeJS.ProcessEnv, argv: readonly string[]): ShellSettings {
  const given = env[SETTINGS_VARIABLE];
  if (given) return JSON.parse(given) as ShellSettings;
  const appDir = folderWithManifest(dirname(resolve(argv[1] ?? '.')));
  return {
    platform: process.platform,
    appDir,
    packaged: false,
    userDataDir: defaultUserDataDir(readManifest(appDir)),
    trustedKeys: [],
    debuggable: false,
  };
}

function folderWithManifest(start: string): string {
  for (let folder = start; ; folder = dirname(folder)) {
    if (existsSync(join(folder, 'package.json'))) return folder;
    if (folder === dirname(folder)) throw new Error(`No package.json above ${start}`);
  }
}
