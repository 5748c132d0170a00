import {
  copyFileSync,
  cpSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseUrl } from '#shared/base/parse-url';
import { BUILD_CONFIG_RELATIVE_PATH, validateBuildConfig } from '#shared/config/build-config';
import { contentPolicy } from '#shared/content-policy';

const root = fileURLToPath(new URL('..', import.meta.url));

export interface PackagedForm {
  /** The folder to make; what lies there now is replaced. */
  readonly into: string;
  /** What `build-config.json` shall hold. A test may leave something out. */
  readonly config: Readonly<Record<string, unknown>>;
}

/**
 * Makes the application as users get it, out of what `npm run build` left in `dist`: a folder that
 * needs no packages and carries its own settings and content policy. Large files are linked, so
 * that tests can make many of them with different settings.
 */
export function makePackagedForm({ into, config }: PackagedForm): void {
  rmSync(into, { recursive: true, force: true });
  mkdirSync(into, { recursive: true });
  writeJson(join(into, 'package.json'), manifest());

  for (const folder of ['dist/main', 'dist/bridge']) {
    // The maps are for debuggers, and hold all sources.
    const filter = (path: string) => !path.endsWith('.map');
    cpSync(join(root, folder), join(into, folder), { recursive: true, filter });
  }
  linkFolder(join(root, 'resources'), join(into, 'resources'));
  linkFolder(join(root, 'dist/renderer'), join(into, 'dist/renderer'));

  writeJson(join(into, BUILD_CONFIG_RELATIVE_PATH), config);
  const entryPage = join(into, 'dist/renderer/index.html');
  const apiOrigin = parseUrl(config.apiBase)?.origin ?? '';
  const sealed = withContentPolicy(
    readFileSync(entryPage, 'utf8'),
    contentPolicy({ packaged: true, apiOrigin }),
  );
  // The link goes first: written through it, the text would change for everybody.
  rmSync(entryPage);
  writeFileSync(entryPage, sealed);
}

/**
 * Makes `build/app` from the settings in the environment, or says why it doesn't. Settings that the
 * application would refuse at its start fail here already.
 */
export function makeShippedForm(env: NodeJS.ProcessEnv): void {
  const config = {
    apiBase: env.QUORVEL_API_BASE,
    updateFeedUrl: env.QUORVEL_UPDATE_FEED,
    aigcProducerCode: env.QUORVEL_AIGC_PRODUCER_CODE ?? '',
  };
  if (!config.apiBase || !config.updateFeedUrl) {
    console.log('build/app is only made when QUORVEL_API_BASE and QUORVEL_UPDATE_FEED are set.');
    return;
  }
  const check = validateBuildConfig(config);
  if (!check.ok) throw new Error(`build/app can't be made: ${check.errors.join('; ')}`);
  if (holdsDevelopmentPages(join(root, 'dist/renderer'))) {
    throw new Error("build/app can't be made: the pages were built for development");
  }
  makePackagedForm({ into: join(root, 'build/app'), config: { ...check.config } });
  console.log('Made build/app.');
}

/** Only then does each element of a page say which line of which of the maker's files it is from. */
function holdsDevelopmentPages(folder: string): boolean {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.js'))
    .some((name) => /lineNumber: ?\d/.test(readFileSync(join(folder, name), 'utf8')));
}

/** The policy holds for what comes after it, so it comes first. */
function withContentPolicy(html: string, policy: string): string {
  const meta = `<meta http-equiv="Content-Security-Policy" content="${policy}" />`;
  const sealed = html.replace('<head>', () => `<head>\n    ${meta}`);
  if (sealed === html) throw new Error('The entry page has no <head> to carry its content policy.');
  return sealed;
}

function manifest(): object {
  const { name, productName, version, type, main } = JSON.parse(
    readFileSync(join(root, 'package.json'), 'utf8'),
  );
  return { name, productName, version, type, main };
}

function linkFolder(from: string, to: string): void {
  for (const entry of readdirSync(from, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const source = join(entry.parentPath, entry.name);
    const target = join(to, source.slice(from.length));
    mkdirSync(dirname(target), { recursive: true });
    try {
      linkSync(source, target);
    } catch {
      // Another disk, or a file system without links.
      copyFileSync(source, target);
    }
  }
}

function writeJson(path: string, value: unknown): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, `${JSON.stringify(value, undefined, 2)}\n`);
}
