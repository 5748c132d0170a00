import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import {
  type AttributionPayload,
  type AttributionWay,
  attributionPayload,
  freshPendingAttribution,
  isDeepLinkArgument,
  type LinkPair,
  type PendingAttribution,
  parseAttributionDeepLink,
  parseAttributionFolder,
  parseInstallSource,
} from '#shared/attribution/link-attribution';
import { removeFileQuietly } from '../files/remove-file-quietly';
import { writeFileAtomicallySync } from '../files/write-file-atomically';

/*
 * Remembers which outside source brought a new user, until the first login hands it to the server.
 * The first source found wins. Development builds and copies under another name take no part. File
 * errors are nobody's concern: an unknown source harms no one.
 */

const PENDING_ATTRIBUTION_FILE = 'pending-attribution.json';
/** The Windows installer leaves it beside the executable. */
const INSTALL_SOURCE_FILE = 'install-source.txt';
const PRODUCTION_APP_NAME = 'Quorvel';

export interface AttributionEnv {
  readonly isPackaged: boolean;
  readonly execPath: string;
  readonly userDataDir: string;
  now(): number;
  log(message: string): void;
}

export function attributionEnabled({ isPackaged, execPath }: AttributionEnv): boolean {
  const name = pathParts(execPath)
    .at(-1)
    ?.replace(/\.exe$/i, '');
  return isPackaged && name === PRODUCTION_APP_NAME;
}

export function isValidAttributionDeepLink(link: unknown): link is string {
  return parseAttributionDeepLink(link) !== undefined;
}

/** The link that the operating system put among a process's arguments. */
export function deepLinkFromArgv(argv: readonly unknown[]): string | undefined {
  return argv.find(isDeepLinkArgument);
}

/** The source that waits, if any; one that has grown too old is forgotten here. */
export function readPendingAttribution(env: AttributionEnv): PendingAttribution | undefined {
  if (!attributionEnabled(env)) return undefined;
  const path = pendingPath(env);
  try {
    const fresh = freshPendingAttribution(JSON.parse(readFileSync(path, 'utf8')), env.now());
    if (!fresh) removeFileQuietly(path);
    return fresh;
  } catch {
    return undefined;
  }
}

export function pendingAttributionForLogin(env: AttributionEnv): AttributionPayload | undefined {
  const pending = readPendingAttribution(env);
  return pending && attributionPayload(pending);
}

export function clearPendingAttribution(env: AttributionEnv): void {
  if (attributionEnabled(env)) removeFileQuietly(pendingPath(env));
}

/** The captures say whether they saved a source. */
export function captureFromDeepLink(env: AttributionEnv, link: unknown): boolean {
  return saveIfFirst(env, parseAttributionDeepLink(link), 'deeplink');
}

export function captureFromInstallSource(env: AttributionEnv, exePath: string): boolean {
  if (!attributionEnabled(env)) return false;
  const path = join(dirname(exePath), INSTALL_SOURCE_FILE);
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch {
    return false;
  }
  // It speaks of this installation once, whatever it says and whether or not it is used.
  removeFileQuietly(path);
  return saveIfFirst(env, parseInstallSource(text), 'installer');
}

export function captureFromExeFolder(env: AttributionEnv, exePath: string): boolean {
  return saveIfFirst(env, parseAttributionFolder(pathParts(exePath).at(-2)), 'folder');
}

function saveIfFirst(
  env: AttributionEnv,
  pair: LinkPair | undefined,
  via: AttributionWay,
): boolean {
  if (!pair || !attributionEnabled(env) || readPendingAttribution(env)) return false;
  const pending: PendingAttribution = { c: pair.c, s: pair.s, via, at: env.now() };
  const path = pendingPath(env);
  try {
    writeFileAtomicallySync(path, JSON.stringify(pending), {
      mode: 0o600,
      temporaryPath: `${path}.${process.pid}.tmp`,
    });
  } catch {
    return false;
  }
  env.log(`[Attribution] pending saved via=${via}`);
  return true;
}

function pendingPath({ userDataDir }: AttributionEnv): string {
  return join(userDataDir, PENDING_ATTRIBUTION_FILE);
}

/** Paths of Windows arrive with either slash. */
function pathParts(path: string): string[] {
  return path.replaceAll('\\', '/').split('/');
}
