import { app } from 'electron';
import { PROTOCOL_SCHEME, parseJobsEntryDeepLink } from '#shared/attribution/link-attribution';
import { messageOf } from '#shared/text/error-message';
import { showOrCreateMainWindow } from '../main-window/main-window';
import { effectOfOpenedUrl, effectOfSecondLaunch, type LinkEffect } from './arriving-link';
import { attributionEnv } from './environment';
import { markJobsFromLink, openJobsFromLink } from './jobs-entry-link';
import {
  attributionEnabled,
  captureFromDeepLink,
  captureFromExeFolder,
  captureFromInstallSource,
  deepLinkFromArgv,
} from './pending-attribution';

/** Windows tells where a new user comes from in three ways; the first that does, counts. */
export function setupLinkAttribution(): void {
  const env = attributionEnv();
  if (process.platform !== 'win32' || !attributionEnabled(env)) return;
  try {
    app.setAsDefaultProtocolClient(PROTOCOL_SCHEME, process.execPath, ['--']);
  } catch (error) {
    const reason = messageOf(error);
    console.warn('[Attribution] protocol registration failed:', reason);
  }
  const link = deepLinkFromArgv(process.argv);
  if (parseJobsEntryDeepLink(link)) markJobsFromLink();
  else captureFromDeepLink(env, link);
  captureFromInstallSource(env, process.execPath);
  captureFromExeFolder(env, process.execPath);
}

/** macOS hands links over at any time, even before the application is ready. */
export function followOpenedUrls(): void {
  app.on('open-url', (event, link) => {
    event.preventDefault();
    follow(effectOfOpenedUrl(attributionEnv(), link));
  });
}

export function followSecondLaunches(): void {
  app.on('second-instance', (_event, argv) => {
    follow(effectOfSecondLaunch(attributionEnv(), argv));
  });
}

function follow(effect: LinkEffect): void {
  if (effect.kind === 'nothing') return;
  if (effect.kind === 'open jobs') {
    openJobsFromLink();
    return;
  }
  if (effect.kind === 'note source') captureFromDeepLink(attributionEnv(), effect.link);
  // Before that, the start-up itself shows the window.
  if (app.isReady()) showOrCreateMainWindow();
}
