import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SEED_RESUMES } from '../stand-ins/server/areas/resumes-seed';
import { accessibilityFaults } from './accessibility';
import { type Quorvel, startQuorvel } from './quorvel';

const MICROPHONES = ['built-in-microphone', 'headset-microphone'];

/** The stand-in's capture doesn't hear the page's test tone, so the computer hums by itself. */
async function hum(quorvel: Quorvel): Promise<void> {
  const samples = Int16Array.from(
    { length: 1600 },
    (_, at) => 3000 * Math.sin((at * Math.PI) / 16),
  );
  const word = (value: number) => Buffer.from(Uint32Array.of(value).buffer);
  const format = [16, 0x1_0001, 16_000, 32_000, 0x10_0002].map(word);
  const wav = [
    Buffer.from('RIFF'),
    word(36 + samples.byteLength),
    Buffer.from('WAVEfmt '),
    ...format,
  ];
  const data = [Buffer.from('data'), word(samples.byteLength), Buffer.from(samples.buffer)];
  const interviewer = join(quorvel.userData, 'hum.wav');
  mkdirSync(quorvel.userData, { recursive: true });
  writeFileSync(interviewer, Buffer.concat([...wav, ...data]));
  await quorvel.shell.ask('steerSound', 'play', { interviewer, repeat: true });
}

async function tabTo(page: Page, target: Locator): Promise<void> {
  await target.waitFor();
  for (let presses = 0; presses < 60; presses++) {
    if (await target.evaluate((element) => element === document.activeElement)) return;
    await page.keyboard.press('Tab');
  }
  throw new Error(`Tab doesn't reach ${target}`);
}

test('from home into the interview, by keyboard alone', async () => {
  const quorvel = await startQuorvel();
  const page = await quorvel.signIn();
  const { keyboard } = page;
  await hum(quorvel);
  await tabTo(page, page.getByRole('button', { name: /^(开始面试|去配置)/ }).first());
  await keyboard.press('Enter');

  await page.getByText('还没选简历').waitFor();
  await tabTo(page, page.getByRole('combobox', { name: '选择简历' }));
  await keyboard.press('ArrowDown');
  await page
    .getByRole('option', { name: /前端开发/ })
    .first()
    .waitFor();
  await keyboard.press('Enter');
  await tabTo(page, page.getByRole('combobox', { name: '面试岗位' }));
  await keyboard.type('前端工程师');
  await tabTo(page, page.getByRole('radio', { name: '技术一面' }));
  await keyboard.press('Space');
  await tabTo(page, page.getByRole('button', { name: '开始面试 ▶', disabled: false }));
  await keyboard.press('Enter');
  await keyboard.press('Enter');

  await (await quorvel.floatingWindow()).getByRole('timer').waitFor();
  expect((await quorvel.windowOf(page)).visible).toBe(false);
  const created = quorvel.server.log.filter(({ request }) => request === 'POST /interviews');
  expect(created.map(({ body }) => body)).toEqual([
    {
      resumeId: SEED_RESUMES[0]?.id,
      position: '前端工程师',
      positionCategory: 'tech',
      round: '技术一面',
      answerDepth: 'senior',
      answerTone: 'professional',
    },
  ]);
});

test('a missing microphone is explained before the start, and found once it is plugged in', async () => {
  const quorvel = await startQuorvel();
  await hum(quorvel);
  for (const uid of MICROPHONES) await quorvel.shell.ask('steerSound', 'unplug', uid);
  const page = await quorvel.signIn({ at: '/interview-config' });
  await page.getByRole('combobox', { name: '从我的岗位选' }).click();
  await page.getByText('云杉智造 · 面试中').click();
  await page.getByText(/^\s*已带入/).waitFor();
  await page.getByRole('radio', { name: '技术二面' }).check();
  await page.getByRole('button', { name: '开始面试 ▶' }).click();

  const dialog = page.getByRole('dialog', { name: '开始前核对一下' });
  await dialog.getByText('麦克风打不开').waitFor();
  expect(await accessibilityFaults(page, 'self-check')).toEqual([]);

  await quorvel.shell.ask('steerSound', 'plugIn', 'headset-microphone');
  await dialog.getByRole('button', { name: '重新检测' }).first().click();
  await dialog.getByRole('button', { name: '开始面试' }).waitFor();
  await page.keyboard.press('Escape');
  await page.getByText('默认 · 蓝牙耳机麦克风').waitFor();
  await page.getByText('音量条在动').waitFor();

  await page.getByRole('button', { name: /^麦克风，/ }).click();
  await page.getByRole('dialog', { name: '隐私与权限' }).waitFor();
  expect(await accessibilityFaults(page, 'privacy panel')).toEqual([]);
});
