import { type Call, get } from '#shared/api/call';
import { isRecord } from '#shared/base/is-record';
import { t } from '#shared/text/i18n';
import type { ForcedUpdateInfo } from './update-state';
import { compareSemver } from './versions';

/** What the server may choose its announcements by, beside the version. */
export interface AnnouncementExtras {
  platform: string;
  reason: 'launch' | 'poll';
  authed: boolean | undefined;
  internal: boolean;
}

const SYSTEMS: Readonly<Record<string, string>> = { darwin: 'mac', win32: 'win' };

/** Without the extras it is the plain form, which every server knows. */
export function announcementsCall(
  version: string,
  extras: AnnouncementExtras | undefined,
  timeoutMs: number,
): Call<unknown[]> {
  const extended = extras && {
    os: SYSTEMS[extras.platform],
    reason: extras.reason,
    authed: extras.authed === undefined ? undefined : Number(extras.authed),
    internal: extras.internal ? 1 : undefined,
  };
  return {
    ...get('/announcements/active', {
      query: { platform: 'desktop', version, ...extended },
      headers: { Accept: 'application/json' },
      timeoutMs,
    }),
    // A reply that can't be read is a reply all the same: the server has counted this launch.
    read: async (reply) => listIn(await reply.json().catch(() => undefined)),
  };
}

function listIn(body: unknown): unknown[] {
  const list = isRecord(body) ? (body.data ?? body.items) : body;
  return Array.isArray(list) ? list : [];
}

/** The first announcement that no longer allows the running version. */
export function forcedUpdateAmong(
  announcements: readonly unknown[],
  runningVersion: string,
): ForcedUpdateInfo | undefined {
  for (const { type, ...fields } of announcements.filter(isRecord)) {
    const text = (name: string): string => (typeof fields[name] === 'string' ? fields[name] : '');
    const minVersion = text('minVersion');
    if (type !== 'FORCE_UPDATE' || !minVersion) continue;
    if (compareSemver(runningVersion, minVersion) >= 0) continue;
    return {
      version: minVersion,
      reason: text('contentMd') || text('title') || t('system.update.pleaseUpgrade'),
      minVersion,
      cta: text('ctaText') || t('system.update.upgradeNow'),
      source: 'announcement',
    };
  }
  return undefined;
}
