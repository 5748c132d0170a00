/*
 * Serves update feeds for Mac and Windows, the files they name, and the announcements to clients.
 * Everything hangs on the version set by `steer.publish`: until then the feed routes answer 404.
 * File contents are derived from the file name, so nothing has to be kept on disk.
 */
import { createHash } from 'node:crypto';
import type { Announcement } from '#shared/api/system';
import { MAC_FEED_FILE } from '#shared/updates/mac-feed';
import { WIN_UPDATE_MANIFEST_FILE } from '#shared/updates/win-manifest';
import { json, raw } from '../replies';
import { type Area, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';

const FEED_PATH = '/updates';

const NOTES = [
  '## 本版更新内容',
  '- 回答太长时，先给一句话版本',
  '- 日程里可以直接看到下一场面试还有多久',
  '- 修复外接显示器拔掉后，悬浮窗找不回来的问题',
];

/**
 * The same name always gives the same bytes, which is why the checksum in the Mac feed matches the
 * file that is downloaded later.
 */
const contentOf = (file: string): Buffer => Buffer.from(`This stands in for ${file}.\n`);

/** The feed of new versions, and what the server announces. Both are empty until they are told. */
export function updates(world: World) {
  let version: string | undefined;
  const announcements: Announcement[] = [];

  // Read at each request, so a version published while the server runs shows up at once.
  function published(): string {
    if (!version) throw new Refusal(404, 'Nothing is published');
    return version;
  }

  const endpoints: Endpoints = {
    'GET /announcements/active': ({ query }): Announcement[] => {
      if (query.get('platform') !== 'desktop' || !query.get('version')) {
        throw new Refusal(400, 'platform and version are required');
      }
      // The caller's version is required but not compared: the whole list goes out, each entry
      // with its minVersion.
      return announcements;
    },
  };

  const outside: Endpoints = {
    [`GET ${FEED_PATH}/${MAC_FEED_FILE}`]: () => {
      const archive = `Quorvel-${published()}-mac.zip`;
      // The notes are indented by two spaces because they form a YAML block text; without that
      // they would end the block. The archive is named without a folder, unlike the full addresses
      // in the Windows manifest.
      const lines = [
        `version: ${published()}`,
        'files:',
        `  - url: ${archive}`,
        `    sha512: ${createHash('sha512').update(contentOf(archive)).digest('base64')}`,
        'releaseNotes: |',
        ...NOTES.map((line) => `  ${line}`),
      ];
      return raw('text/yaml; charset=utf-8', `${lines.join('\n')}\n`);
    },

    [`GET ${FEED_PATH}/${WIN_UPDATE_MANIFEST_FILE}`]: async () => {
      // Asked before the secure origin, so an unpublished feed answers 404 without waiting for it.
      const name = `Quorvel-${published()}`;
      // The application opens no other addresses than those of https.
      const folder = (await world.secureOrigin()) + FEED_PATH;
      return json({
        version,
        downloadUrl: `${folder}/${name}-win.zip`,
        installer: { url: `${folder}/${name}-setup.exe` },
        releaseNotes: NOTES.join('\n'),
      });
    },

    [`GET ${FEED_PATH}/{file}`]: ({ params: { file = '' } }) => {
      // Any name with the right beginning is served. With 4.9.0 published, `Quorvel-4.9.0-mac.zip`
      // is found and `Quorvel-4.8.0-mac.zip` is not.
      if (!file.startsWith(`Quorvel-${published()}-`)) throw new Refusal(404, 'No such file');
      return raw('application/octet-stream', contentOf(file));
    },
  };

  const steer = {
    publish(newest = '4.9.0'): void {
      // Replaces the version before it, whose files are no longer served from then on.
      version = newest;
    },
    /** Demands an update of every copy that is older. */
    withdrawBefore(minVersion: string): void {
      // The newest demand comes first, and earlier ones stay in the list.
      announcements.unshift({
        type: 'FORCE_UPDATE',
        title: '请更新 Quorvel',
        contentMd:
          '## 为什么需要更新\n更早的版本连不上新的语音识别服务，面试时会听不到问题。更新后登录、设置和记录都会保留。',
        minVersion,
        ctaText: null,
      });
    },
  };
  return { endpoints, outside, steer } satisfies Area;
}
