/*
 * Follows a chosen headset through the picker while it is off and after it is back on. The fake
 * core lists whatever `listed` holds and records what each preview start asks for, so the test can
 * compare what the user reads with what would be captured.
 */
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { FakeCore } from '../../frame/testing/fake-core';
import { openPage } from '../../frame/testing/open-page';
import { AudioDevicePicker } from './audio-device-picker';

const BUILT_IN = { uid: 'built-in', name: '内置', isDefault: true };
const HEADSET = { uid: 'headset', name: '耳机', isDefault: false };

test('a headset that is off stays chosen, and is used again once it is on', async () => {
  const core = new FakeCore('win32');
  const previews: unknown[] = [];
  let listed = [BUILT_IN];
  core.answer('audio:devices', () => ({ input: listed, output: listed }));
  core.answer('audio:start-preview', (devices) => {
    previews.push(devices);
    return { ok: true };
  });
  // No `outputLabel` is given, so the output row has to name the role, 「输出设备」, where the input row
  // can name the headset.
  void usePreferencesStore.getState().update({
    audio: { inputDeviceUid: 'headset', inputLabel: '耳机', outputDeviceUid: 'headset' },
  });
  openPage([{ path: '/', element: <AudioDevicePicker /> }]);
  await screen.findByText('上次选的「耳机」现在不可用，已改用系统默认设备');
  await screen.findByText('上次选的「输出设备」现在不可用，已改用系统默认设备');
  expect(screen.getAllByText('默认 · 内置')).toHaveLength(2);
  // Nothing plays here, and that is said of the default alone.
  await userEvent.click(screen.getByRole('button', { name: '试听' }));
  await screen.findByText(/^试听播放失败/);
  screen.getByText('上次选的「输出设备」现在不可用，已改用系统默认设备');

  listed = [BUILT_IN, HEADSET];
  // Each row has its own refresh button, but both refresh the same preview, so the first will do.
  await userEvent.click(screen.getAllByRole('button', { name: /^刷新/ })[0] as HTMLElement);
  await waitFor(() =>
    expect(previews).toEqual([
      { inputUid: '', outputUid: '' },
      { inputUid: 'headset', outputUid: 'headset' },
    ]),
  );
  // The successful start clears the earlier problems, and the failed test was tried on the
  // default, which is no longer the device in use.
  expect(screen.queryByText(/现在不可用|试听播放失败/)).toBeNull();
  // The headset came back through a new preview start, not through a switch.
  expect(core.heard.filter(([name]) => name === 'audio:switch-device')).toEqual([]);
});
