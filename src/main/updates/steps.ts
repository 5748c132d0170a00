import { app, shell } from 'electron';
import * as v from 'valibot';
import { DOWNLOAD_PAGE_URL } from '#shared/deployment-settings';
import { VALID_POLICIES } from '#shared/updates/update-state';
import { answer } from '../bridge/answer';
import { updateOwners } from './owners';
import { getReleaseNotes } from './release-notes-file';
import { refusal } from './update-way';

/** What starting and quitting do for this area. */

const OfVersion = v.object({ version: v.pipe(v.string(), v.nonEmpty()) });

export function registerUpdaterIPC(): void {
  const { record, updater, announcements } = updateOwners();
  answer('update:state', () => record.state);
  answer('update:check', () => updater.checkNow());
  answer('update:download', () => updater.downloadNow());
  answer('update:install', () => updater.installNow());
  answer('update:retry-forced', async () => ({ ok: await updater.retryForcedDownload() }));
  answer('update:open-forced-page', () =>
    shell.openExternal(DOWNLOAD_PAGE_URL).then(
      () => ({ ok: true }),
      () => ({ ok: false }),
    ),
  );
  answer('update:defer', {
    read: [OfVersion],
    unreadable: refusal('invalid version'),
    reply: ({ version }) => updater.defer(version),
  });
  answer('update:skip', {
    read: [OfVersion],
    unreadable: refusal('invalid version'),
    reply: ({ version }) => updater.skip(version),
  });
  answer('update:set-policy', {
    read: [v.object({ mode: v.picklist(VALID_POLICIES) })],
    unreadable: refusal('invalid policy'),
    async reply({ mode }) {
      await updater.applyPolicyChange(mode);
      return { ok: true, policy: mode } as const;
    },
  });
  answer('update:release-notes', {
    read: [v.fallback(v.string(), '')],
    reply: (version) => getReleaseNotes(version || app.getVersion()),
  });
  answer('update:system', () => ({ arch: process.arch, platform: process.platform }));
  answer('launch:login-state', {
    read: [v.boolean()],
    reply: (authed) => announcements.noteLaunchAuthState(authed),
  });
}

export function initUpdater(): void {
  void updateOwners().updater.start();
}

export function startAnnouncementChecker(): void {
  updateOwners().announcements.start();
}

export function stopUpdater(): void {
  updateOwners().updater.stop();
}

export function stopAnnouncementChecker(): void {
  updateOwners().announcements.stop();
}
