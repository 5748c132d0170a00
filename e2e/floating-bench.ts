/*
 * Launches one application, fills its floating window with a long interview and prints a line for
 * each figure measured. Rounds are told in rising order: the first is measured, the middle ones
 * only pile up, the two hundredth is measured like the first, and one more is sent fast to a
 * slowed page. All figures come through a single DevTools session, whose Performance domain has to
 * be enabled before a metric is read. The application is stopped even when a measurement throws.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { CDPSession, Page } from 'playwright-core';
import { type Figure, lineOf } from '../scripts/bench/figure';
import { startInterview } from './in-interview';
import { launchQuorvel } from './quorvel';
import { ANSWER, asked, speaking, type Told, wholeRound, written } from './told-interview';

const ROUNDS = 200;
const WORDS = 60;
/** About as fast as a model writes. */
const WORD_EVERY_MS = 40;
const FRAME_MS = 16.7;
const ON_SCREEN_MS = 30;
/** A weak laptop beside a meeting is so many times slower. */
const SLOWED = 4;
/** A quick model sends its answer in pieces like these. */
const QUICK_PIECE = /.{1,2}/gs;
const QUICK_PIECE_EVERY_MS = 10;

console.log('\n— floating');
for (const figure of await benchFloating()) console.log(lineOf(figure));

/** The floating window in its first minute, and after three hours with two hundred answers. */
async function benchFloating(): Promise<Figure[]> {
  const quorvel = await launchQuorvel();
  try {
    const { floating: page } = await startInterview(quorvel);
    const { id } = await quorvel.windowOf(page);
    const tell = (...events: Told[]) => quorvel.shell.ask('tellPage', id, events);
    const devTools = await page.context().newCDPSession(page);
    await devTools.send('Performance.enable', { timeDomain: 'threadTicks' });
    await page.locator('[data-phase=idle]').waitFor();

    async function measureRound(round: number, when: string): Promise<Figure[]> {
      // `at` runs from 0 to 59. Spoken words are told whole each time, one sign at first and sixty
      // at last, while an answer is sent one more sign per step.
      const time = (what: string, word: (at: number) => Told) =>
        timeWords(page, devTools, `${what}, ${when}`, (at) => tell(word(at)));
      await tell(...asked(round), written(round, ANSWER));
      const figures = [
        ...(await time('a spoken word', (at) => speaking('me', `${round}`, '字'.repeat(at + 1)))),
        ...(await time('a word of an answer', () => written(round, '字'))),
        ...(await memory(devTools, when)),
      ];
      // Ends the answer with an empty last piece, then tells what remains of the round. The slice
      // skips the question's events and one more, because question and answer have been told
      // above.
      await tell(written(round, '', true), ...wholeRound(round).slice(asked(round).length + 1));
      return figures;
    }

    const first = await measureRound(1, 'first minute');
    for (let round = 2; round < ROUNDS; round++) {
      await tell(...wholeRound(round));
      await page.getByText(`面试官问题（${round}）`).waitFor();
    }
    // The entries are awaited in this order. The debugger that `otherPages` turns on comes last,
    // so it can't burden the page while times are taken.
    return [
      ...first,
      ...(await measureRound(ROUNDS, 'after three hours')),
      await timeQuickAnswer(page, devTools, tell),
      await otherPages(devTools),
    ];
  } finally {
    await quorvel.stop();
  }
}

async function timeWords(
  page: Page,
  devTools: CDPSession,
  what: string,
  send: (at: number) => Promise<unknown>,
): Promise<Figure[]> {
  // The frame that follows a change of the words has been drawn when the next task begins.
  const drawn = await page.evaluateHandle(() => {
    // The array stays in the page and is fetched once at the end. Adding `timeOrigin` turns the
    // page's clock into time since the epoch, which can be compared with the times noted here in
    // Node.
    const times: number[] = [];
    const note = () => times.push(performance.timeOrigin + performance.now());
    const observer = new MutationObserver(() => requestAnimationFrame(() => setTimeout(note)));
    const changes = { subtree: true, childList: true, characterData: true };
    observer.observe(document.querySelector('main') ?? document, changes);
    return { times, observer };
  });
  await wait(500);
  const busyBefore = await metric(devTools, 'TaskDuration');
  const sent: number[] = [];
  for (let at = 0; at < WORDS; at++) {
    sent.push(performance.timeOrigin + performance.now());
    await send(at);
    await wait(WORD_EVERY_MS);
  }
  const busySeconds = (await metric(devTools, 'TaskDuration')) - busyBefore;
  const times = await drawn.evaluate(({ times, observer }) => {
    observer.disconnect();
    return times;
  });
  // Each word is paired with the first drawing after it: sent at 100 and 140, drawn at 118 and
  // 155, gives 18 and 15. A word with no drawing after it counts as Infinity and sorts to the end.
  const delays = sent
    .map((sentAt) => (times.find((drawnAt) => drawnAt > sentAt) ?? Infinity) - sentAt)
    .sort((one, other) => one - other);
  // Index 54 of 60 leaves the five slowest out. A sixth word that is never drawn makes the figure
  // Infinity.
  const delay = delays[Math.floor(WORDS * 0.9)] ?? Infinity;
  return [
    { what: `${what}: event to screen, 9 of 10`, value: delay, unit: 'ms', aim: ON_SCREEN_MS },
    {
      what: `${what}: the page's work`,
      value: (busySeconds * 1000) / WORDS,
      unit: 'ms',
      aim: FRAME_MS,
    },
  ];
}

async function timeQuickAnswer(
  page: Page,
  devTools: CDPSession,
  tell: (...events: Told[]) => Promise<unknown>,
): Promise<Figure> {
  const round = ROUNDS + 1;
  const lastWord = '答完了';
  await tell(...asked(round));
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
  const drawn = page.waitForFunction(
    (word) => document.querySelector('.qv-answer')?.textContent?.includes(word),
    lastWord,
  );
  for (const piece of `${ANSWER}\n\n`.repeat(4).match(QUICK_PIECE) ?? []) {
    // Not awaited, so a page that falls behind doesn't slow the sender, and the backlog shows in
    // the last word's delay.
    void tell(written(round, piece));
    await wait(QUICK_PIECE_EVERY_MS);
  }
  const sentAt = performance.now();
  void tell(written(round, lastWord));
  await drawn;
  const delay = performance.now() - sentAt;
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  return {
    what: "a quick answer's last word, on a page slowed four times",
    value: delay,
    unit: 'ms',
    aim: 200,
  };
}

async function memory(devTools: CDPSession, when: string): Promise<Figure[]> {
  await devTools.send('HeapProfiler.collectGarbage');
  const megabytes = (await metric(devTools, 'JSHeapUsedSize')) / 2 ** 20;
  return [
    { what: `the page's memory, ${when}`, value: megabytes, unit: 'MB', aim: 30 },
    {
      what: `the page's nodes, ${when}`,
      value: await metric(devTools, 'Nodes'),
      unit: '',
      aim: 6000,
    },
  ];
}

async function otherPages(devTools: CDPSession): Promise<Figure> {
  const scripts: string[] = [];
  // The listener must be there before the domain is enabled, since enabling it reports the scripts
  // that were parsed earlier too.
  devTools.on('Debugger.scriptParsed', ({ url }) => scripts.push(url));
  await devTools.send('Debugger.enable');
  const pages = scripts.filter((url) => /-page-[^/]*$/.test(url) && !url.includes('floating-page'));
  return {
    what: "the main window's pages that it has loaded",
    value: pages.length,
    unit: '',
    aim: 1,
  };
}

async function metric(devTools: CDPSession, name: string): Promise<number> {
  const { metrics } = await devTools.send('Performance.getMetrics');
  return metrics.find((each) => each.name === name)?.value ?? Number.NaN;
}
