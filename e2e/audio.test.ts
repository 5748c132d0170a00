import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { askCore } from './ask-core';
import { test } from './fixture';
import { startInterview } from './in-interview';
import { goTo } from './page-verbs';
import { startQuorvel } from './quorvel';

/** Waits for the next move of the output's meter, which stands still once its device is dead. */
const outputHeard = (page: Page) =>
  page.evaluate(`new Promise((heard, silent) => {
    appBridge.on('audio:output-level', heard);
    setTimeout(silent, 5000, 'the output is dead');
  })`);

test('a preview moves both meters, survives a device that refuses, and ends with the window', async ({
  page,
  quorvel,
}) => {
  const { input } = await askCore(page, 'audio:devices');
  expect(input.map(({ name }) => name)).toEqual(['内置麦克风', '蓝牙耳机麦克风']);
  // Whoever leaves before it has begun asks for one stop, and for no other.
  await Promise.all([
    askCore(page, 'audio:start-preview', {}),
    askCore(page, 'audio:stop-preview'),
  ]);
  // The stop can arrive while the start is still under way, and it has to win: nothing may be
  // running once both are answered.
  expect((await askCore(page, 'audio:state')).running).toBe(false);
  // The start that was called off must leave nothing behind that blocks the next one.
  expect(await askCore(page, 'audio:start-preview', {})).toEqual({ ok: true, error: null });
  expect(await askCore(page, 'ambient:capture-state')).toEqual({
    active: true,
    reasons: ['pipeline'],
  });
  // Each promise waits for its own meter, and only for a level above 0.01: an `rms` of 0.005 is
  // passed over, one of 0.02 ends the wait. Both meters have to move.
  await page.evaluate(`Promise.all(['audio:input-level', 'audio:output-level'].map(
    (name) => new Promise((heard) => appBridge.on(name, ({ rms }) => rms > 0.01 && heard()))))`);

  await quorvel.shell.ask('steerSound', 'occupy', 'headset');
  expect(await askCore(page, 'audio:start-preview', { outputUid: 'headset' })).toMatchObject({
    error: { kind: 'output', code: 'OUTPUT_CAPTURE_FAILED' },
  });
  // The refused headset doesn't end the preview. It goes on running, and the state doesn't name
  // the headset as its output.
  expect(await askCore(page, 'audio:state')).toMatchObject({ running: true, outputUid: '' });

  await page.evaluate('appBridge.window.close()');
  // The page still answers after its window was closed, so the core can be asked through it.
  // Nobody asks for a stop here; the closing alone must bring it about.
  await expect.poll(async () => (await askCore(page, 'audio:state')).running).toBe(false);
  expect(await askCore(page, 'ambient:capture-state')).toEqual({ active: false, reasons: [] });
});

test('the microphone can be tried before a practice where no output can be heard', async ({
  page,
  quorvel,
}) => {
  // Only outputs are taken away. The microphones stay, so the input meter must light up without an
  // output beside it.
  for (const uid of ['built-in-speakers', 'headset']) {
    await quorvel.shell.ask('steerSound', 'unplug', uid);
  }
  await goTo(page, '/practice');
  await page.getByRole('button', { name: '试音' }).click();
  await page.locator('[data-lit=true]').first().waitFor();
  await page.getByRole('button', { name: '停止' }).click();
});

test('an output that is pulled out during an interview is heard again: itself, or the default in its place', async () => {
  const quorvel = await startQuorvel();
  const { floating } = await startInterview(quorvel);
  const open = (name: string) => floating.getByRole('button', { name, exact: true }).click();
  const chooseHeadset = async () => {
    await floating.getByRole('combobox', { name: /^输出设备/ }).click();
    await floating.locator('.ant-select-item', { hasText: /^蓝牙耳机$/ }).click();
  };
  await open('设置');
  await floating.getByRole('tab', { name: '设备' }).click();
  await chooseHeadset();
  await outputHeard(floating);

  await quorvel.shell.ask('steerSound', 'unplug', 'headset');
  await quorvel.shell.ask('steerSound', 'plugIn', 'headset');
  await floating.waitForTimeout(2100);
  // The unplugging cut off the first capture, so the same headset has to be heard afresh after its
  // return.
  await chooseHeadset();
  await outputHeard(floating);

  await open('完成');
  await floating.locator('.qv-floating-drawer').waitFor({ state: 'detached' });
  // Now the headset goes while the settings are closed. The notice must therefore be there when
  // they open, and not only appear in a list that was open to see it go.
  await quorvel.shell.ask('steerSound', 'unplug', 'headset');
  await open('设置');
  await floating.getByRole('tab', { name: '设备' }).click();
  await floating.getByText('上次选的「蓝牙耳机」现在不可用，已改用系统默认设备').waitFor();
  await outputHeard(floating);

  const used = async () => (await askCore(floating, 'audio:state')).outputUid;
  expect(await used()).toBe('');
  await quorvel.shell.ask('steerSound', 'plugIn', 'headset');
  // Nobody chooses the headset again: the earlier choice outlives its absence, and its return
  // alone moves the output back.
  await quorvel.until('the headset in use again', async () => (await used()) === 'headset');
  await outputHeard(floating);
});

test('the privacy status knows of a missing microphone when it is asked to look', async ({
  page,
  quorvel,
}) => {
  await quorvel.shell.ask('steerSound', 'unplug', 'built-in-microphone');
  await quorvel.shell.ask('steerSound', 'unplug', 'headset-microphone');
  const isMissed = async (checkDevice: boolean) =>
    (await askCore(page, 'privacy:status', { checkDevice })).items.some((item) => item.micMissing);
  // The calls run in this order, so the second also shows that what the first one found isn't
  // carried over to a call that doesn't look.
  expect([await isMissed(true), await isMissed(false)]).toEqual([true, false]);
});

test('the self-test runs beside the application, and names the models that it lacks', async ({
  quorvel,
}) => {
  const { server, userData } = quorvel;
  // The ordinary application must be up first, or the self-test would have nothing to run beside
  // on the same user data.
  await quorvel.mainWindow();
  const selftest = await startQuorvel({ server, userData, args: ['--stt-selftest'] });
  expect(await selftest.shell.exited).toBe(1);
  expect(JSON.parse(selftest.log).error).toContain('silero_vad.onnx, smart-turn-v3.2-cpu.onnx');
  // No exit code means that the first instance is still running after the self-test has ended.
  expect(quorvel.exitCode).toBeUndefined();
});
