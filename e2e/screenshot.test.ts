import { existsSync, readdirSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import type { EventName } from '#shared/bridge/app-bridge';
import { SCREEN_QUESTION, SCREEN_TASK } from '../stand-ins/screen-task';
import { NOTES_BASE } from '../stand-ins/server/areas/knowledge/seed';
import { upload } from '../stand-ins/server/body';
import { eventStream, frame } from '../stand-ins/server/replies';
import { newCue } from '../stand-ins/server/steering';
import { blank, crop, decode, type Picture } from '../stand-ins/shell/system/picture';
import { accessibilityFaults } from './accessibility';
import { askCore } from './ask-core';
import { test } from './fixture';
import { type RunningInterview, startInterview } from './in-interview';
import { setTheme } from './page-verbs';
import { type Quorvel, startQuorvel } from './quorvel';

const SELECT = 'Control+Alt+S';
const FULLSCREEN = 'Control+Alt+F';
const ANALYZE = 'POST /ai/analyze-screenshot';
const LAPTOP = { x: 1920, y: 0, width: 1440, height: 900 };

/** What JPEG changes in a picture of a page, per colour and on average, of 255. */
const JPEG_BLUR = 3;

const isOverlay = (address: string): boolean => address.includes('#/screenshot-overlay');

/** An interview that ends with the test, and what a person does and sees in it. */
async function interviewIn(quorvel: Quorvel, options?: Parameters<typeof startInterview>[1]) {
  const { shell, server } = quorvel;
  const interview = await startInterview(quorvel, options);
  const { floating, main } = interview;
  await floating.getByRole('button', { name: '截图识题', exact: true }).waitFor();
  async function end(): Promise<void> {
    await askCore(main, 'interview:end');
    await quorvel.until('the floating window gone', async () =>
      (await shell.ask('listWindows')).every(({ url }) => !url.includes('#/floating')),
    );
  }
  onTestFinished(end);
  const folder = join(quorvel.userData, 'stand-in-shell/temp/quorvel/screenshots');

  return {
    ...interview,
    end,
    async select(): Promise<Page> {
      await shell.ask('pressShortcut', SELECT);
      const overlay = await quorvel.windowAt(isOverlay);
      await overlay.getByText('拖动鼠标选择题目区域').waitFor();
      return overlay;
    },
    onScreen: (wanted: 'the overlay' | 'the floating window' | 'neither') =>
      quorvel.until(wanted, async () => {
        const shown = (await shell.ask('listWindows')).filter(({ visible }) => visible);
        const seen = [
          shown.some(({ url }) => isOverlay(url)) && 'the overlay',
          shown.some(({ url }) => url.includes('#/floating')) && 'the floating window',
        ];
        return (seen.filter(Boolean).join() || 'neither') === wanted;
      }),
    async uploaded(): Promise<Picture> {
      const { body } = await quorvel.until('an upload', async () =>
        server.log.find(({ request, body }) => request === ANALYZE && body),
      );
      return pictureOf(upload(body, 'image').bytes);
    },
    files: () => (existsSync(folder) ? readdirSync(folder) : []),
  };
}

/** Gives the way to read which of the events the floating window's page has heard since. */
async function overhear({ floating }: RunningInterview, ...names: EventName[]) {
  const heard = await floating.evaluateHandle((names) => {
    const heard: string[] = [];
    for (const name of names)
      window.appBridge.on(name as 'screenshot:done', () => heard.push(name));
    return heard;
  }, names);
  return () => heard.jsonValue();
}

/** A key that closes its window may not live to come up again. */
const pressLast = (page: Page, key: string) => page.keyboard.press(key).catch(() => {});

async function drag({ mouse }: Page, from: [number, number], to: [number, number]): Promise<void> {
  await mouse.move(...from);
  await mouse.down();
  await mouse.move(...to, { steps: 3 });
  await mouse.up();
}

const pictureOf = (bytes: Uint8Array): Picture => decode(Buffer.from(bytes)) ?? blank(0, 0);

function difference(one: Picture, other: Picture): number {
  const sum = one.data.reduce((sum, value, at) => sum + Math.abs(value - (other.data[at] ?? 0)), 0);
  return sum / one.data.length;
}

test('a region of the display under the pointer is uploaded pixel for pixel, and answered', async ({
  quorvel,
}) => {
  const { shell, server } = quorvel;
  await shell.ask('plugDisplay', { id: 2, ...LAPTOP, scaleFactor: 2 });
  await shell.ask('movePointer', { x: 2500, y: 400 });
  onTestFinished(async () => shell.ask('unplugDisplay', 2));
  const { id, floating, select, onScreen, uploaded, files } = await interviewIn(quorvel);

  const overlay = await select();
  await onScreen('the overlay');
  await shell.ask('movePointer', { x: 500, y: 400 });
  await shell.ask('pressShortcut', SELECT);
  expect(await quorvel.windowOf(overlay)).toMatchObject({
    bounds: LAPTOP,
    focused: true,
    alwaysOnTop: 'screen-saver',
  });
  // A white place of the task shows through the overlay, dimmed, and on the other display undimmed.
  const whiteOn = async (displayId: number, scale: number) => {
    const place = { x: 100 * scale, y: 600 * scale, width: 1, height: 1 };
    const [red = 0] = crop(pictureOf(await shell.ask('pictureOfDisplay', displayId)), place).data;
    return Math.round((red / 255) * 10) / 10;
  };
  for (const theme of ['light', 'dark'] as const) {
    await setTheme(overlay, theme);
    expect(await whiteOn(2, 2)).toBe(0.7);
  }
  expect(await whiteOn(1, 1)).toBe(1);

  await drag(overlay, [110, 70], [10, 20]);
  expect(await accessibilityFaults(overlay, 'overlay')).toEqual([]);
  await pressLast(overlay, 'Enter');

  const picture = await uploaded();
  expect(picture).toMatchObject({ width: 200, height: 100 });
  const task = pictureOf(await shell.ask('pictureOfTask', 2));
  const differenceFrom = (x: number, y: number) =>
    difference(picture, crop(task, { x, y, width: 200, height: 100 }));
  expect(differenceFrom(20, 40)).toBeLessThan(JPEG_BLUR);
  expect(differenceFrom(21, 41)).toBeGreaterThan(JPEG_BLUR);

  await onScreen('the floating window');
  await floating.getByText(SCREEN_QUESTION).first().waitFor();
  await floating.getByText('时间复杂度和空间复杂度都是').waitFor();
  await quorvel.until('the stored round', async () => server.areas.answers.rounds(id)[0]);
  expect(files()).toEqual([]);
});

test('whatever ends a selection brings the floating window back, with the keyboard that it had', async ({
  quorvel,
}) => {
  const { shell } = quorvel;
  const { floating, select, onScreen, uploaded } = await interviewIn(quorvel);
  const endings: ((overlay: Page, id: number) => Promise<unknown>)[] = [
    (overlay) => pressLast(overlay, 'Escape'),
    (_overlay, id) => shell.ask('closeWindow', id),
    (_overlay, id) => shell.ask('crashPage', id),
    (_overlay, id) => shell.ask('hangPage', id),
    () => shell.ask('pressShortcut', FULLSCREEN),
  ];
  for (const end of endings) {
    const overlay = await select();
    await onScreen('the overlay');
    await end(overlay, (await quorvel.windowOf(overlay)).id);
    await onScreen('the floating window');
    expect(await quorvel.windowOf(floating)).toMatchObject({ focused: true });
  }

  // The whole display was captured in the middle of a selection, and is not dimmed.
  const whole = await uploaded();
  const task = pictureOf(await shell.ask('pictureOfTask'));
  expect(whole).toMatchObject({ width: 1920, height: 1080 });
  const corner = crop(whole, { x: 0, y: 0, width: task.width, height: task.height });
  expect(difference(corner, task)).toBeLessThan(JPEG_BLUR);

  const entryPage = fileURLToPath(floating.url());
  renameSync(entryPage, `${entryPage}.lost`);
  try {
    expect(await askCore(floating, 'screenshot:select-region')).toEqual({ ok: true });
    await onScreen('the floating window');
  } finally {
    renameSync(`${entryPage}.lost`, entryPage);
  }
});

test('a selection on a display that is unplugged ends, and leaves the floating window in sight', async ({
  quorvel,
}) => {
  const { shell } = quorvel;
  await shell.ask('plugDisplay', { id: 2, ...LAPTOP });
  await shell.ask('movePointer', { x: 2500, y: 400 });
  const { floating, select, onScreen } = await interviewIn(quorvel);
  await shell.ask('moveWindow', (await quorvel.windowOf(floating)).id, { x: 2300, y: 100 });
  await select();
  await onScreen('the overlay');
  await shell.ask('unplugDisplay', 2);
  await onScreen('the floating window');
  expect(await quorvel.windowOf(floating)).toMatchObject({ bounds: { x: 1200, y: 100 } });
});

test('only the floating window begins a capture, and only the overlay ends a selection', async ({
  quorvel,
}) => {
  const { main, floating, select, onScreen } = await interviewIn(quorvel);
  const inFrameOf = async (page: Page, name: string, ...args: unknown[]) =>
    quorvel.shell.ask('requestFromFrame', (await quorvel.windowOf(page)).id, '', name, ...args);
  const overlay = await select();
  const region = { x: 10, y: 20, width: 100, height: 50 };

  const replies = [
    await askCore(main, 'screenshot:capture-full'),
    await askCore(main, 'screenshot:select-region'),
    await inFrameOf(floating, 'screenshot:capture-full'),
    await askCore(floating, 'screenshot:region-selected', region),
    await askCore(floating, 'screenshot:cancel-selection'),
    await inFrameOf(overlay, 'screenshot:region-selected', region),
    await askCore(overlay, 'screenshot:region-selected', { ...region, x: Number.NaN }),
    await askCore(overlay, 'screenshot:region-selected', { ...region, width: Infinity }),
  ];
  expect(replies).toEqual(replies.map(() => ({ ok: false })));
  await onScreen('the overlay');
});

test('an answer that is cut inside its characters comes whole, and ends once', async ({
  quorvel,
}) => {
  const interview = await interviewIn(quorvel);
  const { floating } = interview;
  const heard = await overhear(
    interview,
    'screenshot:chunk',
    'screenshot:done',
    'screenshot:error',
  );
  const records = [
    {
      type: 'question-identified',
      data: { questionText: '怎样反转链表？', questionType: 'other' },
    },
    { type: 'answer-chunk', data: { chunk: '用三个指针，' } },
    { type: 'answer-chunk', data: { chunk: '逐个调转方向。' } },
    { type: 'done', qaId: 'saved' },
    { type: 'error', message: '模型出错' },
    { type: 'answer-chunk', data: { chunk: '' } },
  ];
  const stream = eventStream(records.map((record) => frame(record)));
  quorvel.server.steer.next(ANALYZE).answer(stream, { splitCharacters: true, everyMs: 20 });

  await quorvel.shell.ask('pressShortcut', FULLSCREEN);
  await floating.getByText('怎样反转链表？').first().waitFor();
  await floating.getByText('用三个指针，逐个调转方向。').waitFor();
  await quorvel.until('the last piece', async () => (await heard()).length >= 5);
  expect(await heard()).toEqual(
    ['chunk', 'chunk', 'chunk', 'done', 'chunk'].map((name) => `screenshot:${name}`),
  );
  expect(await floating.getByText(/失败|模型出错|识别中/).count()).toBe(0);
});

test('a capture that outlasts its interview leaves nothing, also not for the next one', async ({
  quorvel,
}) => {
  const { shell, server } = quorvel;
  const first = await interviewIn(quorvel);
  await shell.ask('holdCaptures');
  const overlay = await first.select();
  await drag(overlay, [10, 20], [110, 70]);
  await pressLast(overlay, 'Enter');
  await first.onScreen('neither');
  await first.end();
  expect(await shell.ask('pressShortcut', FULLSCREEN)).toBe(false);

  const next = await interviewIn(quorvel);
  const heard = await overhear(next, 'screenshot:captured', 'screenshot:done', 'screenshot:error');
  await shell.ask('releaseCaptures');
  // One of its own, which begins later and takes longer, shows when all is over.
  await shell.ask('pressShortcut', FULLSCREEN);
  await quorvel.until('the answer', async () => (await heard()).includes('screenshot:done'));
  expect(await heard()).toEqual(['screenshot:captured', 'screenshot:done']);
  expect(server.log.filter(({ request }) => request === ANALYZE)).toMatchObject([
    { body: { interviewId: next.id } },
  ]);
  expect(next.files()).toEqual([]);
});

test('a changed shortcut takes the place of the old one, and one that is taken is named', async ({
  quorvel,
}) => {
  const { shell } = quorvel;
  const { main, onScreen, end } = await interviewIn(quorvel);
  await shell.ask('takeShortcut', 'Control+Alt+T');
  const shortcuts = {
    screenshotSelect: 'Control+Alt+R',
    screenshotFullscreen: 'Control+Alt+T',
    toggleFloating: FULLSCREEN,
  };
  expect(await askCore(main, 'prefs:update', { shortcuts })).toMatchObject({
    warnings: { failedShortcuts: ['screenshotFullscreen'] },
  });
  expect(await shell.ask('pressShortcut', SELECT)).toBe(false);
  await shell.ask('pressShortcut', FULLSCREEN);
  await onScreen('neither');
  await shell.ask('pressShortcut', 'Control+Alt+R');
  await onScreen('the overlay');

  await end();
  // Until the next interview the keys are other programs'.
  expect(await askCore(main, 'prefs:update', { shortcuts })).toMatchObject({
    warnings: { failedShortcuts: ['screenshotFullscreen'] },
  });
  expect(await shell.ask('pressShortcut', 'Control+Alt+R')).toBe(false);
});

test('the interviewer’s words capture the screen after a countdown', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const screenshot = { autoCaptureEnabled: true, triggerPhrases: ['介绍一下', '订单'] };
  await askCore(await quorvel.mainWindow(), 'prefs:update', { screenshot });
  const interview = await interviewIn(quorvel);
  // The countdown's card is gone after two seconds, which a busy machine can miss.
  const heard = await overhear(interview, 'screenshot:countdown', 'screenshot:captured');
  await quorvel.shell.ask('steerSound', 'reset');
  expect(await interview.uploaded()).toMatchObject({ width: 1920, height: 1080 });
  await interview.floating.getByText(SCREEN_QUESTION).first().waitFor();
  expect((await heard()).slice(0, 2)).toEqual(['screenshot:countdown', 'screenshot:captured']);
});

test('with knowledge, one of the questions in the picture is chosen and answered, also by who can’t wait for it', async ({
  quorvel,
}) => {
  const { id, floating, files } = await interviewIn(quorvel, { baseIds: [NOTES_BASE] });
  const arrival = newCue();
  quorvel.server.steer.next('POST /knowledge/interviews/{id}/screenshots').until(arrival).work();
  await quorvel.shell.ask('pressShortcut', FULLSCREEN);
  await floating.getByRole('button', { name: '查看结果' }).click();
  await floating.getByRole('button', { name: '查看结果', disabled: true }).waitFor();
  arrival.give();
  await floating.getByRole('radio', { name: SCREEN_TASK.nextQuestion }).check();
  await floating.getByRole('button', { name: '确认题目' }).click();
  await floating.getByRole('button', { name: '生成回答' }).click();
  await floating.getByRole('region', { name: '截图识题与选题' }).waitFor({ state: 'hidden' });
  await floating.getByText('每天与支付渠道对账').waitFor();
  expect(quorvel.server.areas.answers.rounds(id)).toMatchObject([
    { sourceType: 'screenshot', questionText: SCREEN_TASK.nextQuestion },
  ]);
  expect(files()).toEqual([]);
});
