import { expect } from 'vitest';
import { askCore } from './ask-core';
import { test } from './fixture';
import { startQuorvel } from './quorvel';

test('a preview moves both meters, survives a device that refuses, and ends with the window', async ({
  page,
  quorvel,
}) => {
  const { input } = await askCore(page, 'audio:devices');
  expect(input.map(({ name }) => name)).toEqual(['内置麦克风', '蓝牙耳机麦克风']);
  expect(await askCore(page, 'audio:start-preview', {})).toEqual({ ok: true, error: null });
  expect(await askCore(page, 'ambient:capture-state')).toEqual({
    active: true,
    reasons: ['pipeline'],
  });
  await page.evaluate(`Promise.all(['audio:input-level', 'audio:output-level'].map(
    (name) => new Promise((heard) => appBridge.on(name, ({ rms }) => rms > 0.01 && heard()))))`);

  await quorvel.shell.ask('steerSound', 'occupy', 'headset');
  expect(await askCore(page, 'audio:start-preview', { outputUid: 'headset' })).toMatchObject({
    error: { kind: 'output', code: 'OUTPUT_CAPTURE_FAILED' },
  });
  expect(await askCore(page, 'audio:state')).toMatchObject({ running: true, outputUid: '' });

  await page.evaluate('appBridge.window.close()');
  await expect.poll(async () => (await askCore(page, 'audio:state')).running).toBe(false);
  expect(await askCore(page, 'ambient:capture-state')).toEqual({ active: false, reasons: [] });
});

test('the privacy status knows of a missing microphone when it is asked to look', async ({
  page,
  quorvel,
}) => {
  await quorvel.shell.ask('steerSound', 'unplug', 'built-in-microphone');
  await quorvel.shell.ask('steerSound', 'unplug', 'headset-microphone');
  const isMissed = async (checkDevice: boolean) =>
    (await askCore(page, 'privacy:status', { checkDevice })).items.some((item) => item.micMissing);
  expect([await isMissed(true), await isMissed(false)]).toEqual([true, false]);
});

test('the self-test runs beside the application, and names the models that it lacks', async ({
  quorvel,
}) => {
  const { server, userData } = quorvel;
  await quorvel.mainWindow();
  const selftest = await startQuorvel({ server, userData, args: ['--stt-selftest'] });
  expect(await selftest.shell.exited).toBe(1);
  expect(JSON.parse(selftest.log).error).toContain('silero_vad.onnx, smart-turn-v3.2-cpu.onnx');
  expect(quorvel.exitCode).toBeUndefined();
});
