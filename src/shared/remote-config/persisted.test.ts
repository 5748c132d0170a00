/*
 * Checks which switches are picked out of the server's replies, and for whom a stored copy still
 * counts. The storage tests write a copy into a new FakeStorage and read it back for the same or
 * for another server or user.
 */
import { expect, test } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import {
  pickAccountConfig,
  pickGlobalConfig,
  REMOTE_CONFIG_ACCOUNT_KEY,
  REMOTE_CONFIG_GLOBAL_KEY,
  readAccountConfig,
  readGlobalConfig,
  writeAccountConfig,
  writeGlobalConfig,
} from '#shared/remote-config/persisted';

const BASE = 'https://api.example/v1';

test('only switches that are set to yes or no count', () => {
  // Picking lifts schedule.visible out as scheduleVisible, while boardVisible is dropped because
  // null is not a boolean.
  const schedule = { visible: true };
  expect([
    pickGlobalConfig({ providers: { wechatLogin: true, alipayLogin: 'yes', other: true } }),
    pickGlobalConfig({ providers: { wechatLogin: 1 } }),
    pickGlobalConfig({ providers: undefined }),
    pickAccountConfig({ jobTarget: { visible: false, boardVisible: null, schedule } }),
    pickAccountConfig({ jobTarget: [] }),
  ]).toEqual([
    { auth: { wechatLogin: true } },
    undefined,
    undefined,
    { jobTarget: { visible: false, scheduleVisible: true } },
    undefined,
  ]);
});

test('a stored copy counts for its own server only, however that is written', () => {
  const storage = new FakeStorage();
  writeGlobalConfig(storage, `${BASE}/`, { auth: { wechatLogin: true } });
  expect([readGlobalConfig(storage, BASE), readGlobalConfig(storage, 'https://other/v1')]).toEqual([
    { auth: { wechatLogin: true } },
    undefined,
  ]);
  // Text that breaks off makes JSON.parse throw, and the reader has to answer undefined instead of
  // passing that on.
  storage.setItem(REMOTE_CONFIG_GLOBAL_KEY, '{"apiBase":');
  expect(readGlobalConfig(storage, BASE)).toBeUndefined();
});

test("a user's copy is gone as soon as somebody else, or nobody, is there", () => {
  const config = { jobTarget: { boardVisible: true } };
  const left = [
    ['u1', BASE],
    ['u2', BASE],
    [null, BASE],
    ['u1', 'https://other/v1'],
  ].map(([userId, base]) => {
    const storage = new FakeStorage();
    writeAccountConfig(storage, BASE, 'u1', config);
    // Reading comes first because it also removes a copy that belongs to somebody else; the look
    // at the entries then shows whether the key itself is gone.
    return [
      readAccountConfig(storage, base as string, userId as string | null),
      storage.entries.has(REMOTE_CONFIG_ACCOUNT_KEY),
    ];
  });
  expect(left).toEqual([
    [config, true],
    [undefined, false],
    [undefined, false],
    [undefined, false],
  ]);
});
