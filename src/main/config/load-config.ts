/*
 * Reads the build's settings file and the version in `package.json` synchronously, and turns them
 * into one constant while the module loads. Reading reports a failure as a kind of result, so the
 * packaged or development rules decide whether it is fatal. A fatal one is logged, shown to the
 * user and ends the process.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { isRecord } from '#shared/base/is-record';
import type { AppConfig } from '#shared/config/app-config';
import { BUILD_CONFIG_RELATIVE_PATH } from '#shared/config/build-config';
import {
  apiBaseWarning,
  BuildConfigError,
  type BuildConfigFile,
  developmentConfig,
  packagedConfig,
} from './app-config';
import { showStartFailure } from './failure-box';

/**
 * The settings of this build, constant for the run. They are the one thing that is read while the
 * modules load: nothing of the application makes sense without them.
 */
export const appConfig: AppConfig = loadOrStop();

function loadOrStop(): AppConfig {
  try {
    return load();
  } catch (error) {
    // The error is thrown on even after `stop`, so that `appConfig` is never left undefined for
    // the modules that import it.
    if (error instanceof BuildConfigError) stop(error);
    throw error;
  }
}

function load(): AppConfig {
  const folder = app.getAppPath();
  const version = readVersion(folder);
  const file = readJson(join(folder, BUILD_CONFIG_RELATIVE_PATH));
  if (app.isPackaged) return packagedConfig(file, version);

  const config = developmentConfig(file, version, process.env);
  const warning = apiBaseWarning(config.apiBase);
  if (warning) console.error(warning);
  return config;
}

function stop(error: BuildConfigError): void {
  // Logged before the box is tried, since the box may fail to show, and the exit comes last so
  // that the user can read the reason.
  console.error(error.message);
  showStartFailure('system.config.startupFailedBody', error.errors.join('\n'));
  app.exit(1);
}

function readVersion(folder: string): string {
  const manifest = readJson(join(folder, 'package.json'));
  const version =
    manifest.kind === 'parsed' && isRecord(manifest.value) ? manifest.value.version : '';
  return typeof version === 'string' && version !== '' ? version : '0.0.0';
}

function readJson(path: string): BuildConfigFile {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch {
    // Any failure to read ends here, a refused permission as much as an absent file.
    return { kind: 'missing' };
  }
  try {
    return { kind: 'parsed', value: JSON.parse(text) };
  } catch {
    return { kind: 'invalid' };
  }
}
