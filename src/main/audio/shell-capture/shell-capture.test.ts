/*
 * Drives ShellCapture through a real SoundLine with a hand-played page at the far end. A test
 * speaks as the page through `says`, moves time with the fake clock, and then compares the orders
 * sent with the chunks heard. Ids count up from 1 with each order, so a test knows in advance
 * which id its next news must carry.
 */
import { expect, test, vi } from 'vitest';
import type { SoundNews, SoundOrder } from '#shared/audio/sound-page';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { ShellCapture } from './shell-capture';
import { type OpenSoundPage, SoundLine } from './sound-line';

function hearing() {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const clock = new FakeClock();
  const orders: SoundOrder[] = [];
  const pages: Parameters<OpenSoundPage>[0][] = [];
  const line = new SoundLine((page) => {
    pages.push(page);
    return (order) => orders.push(order);
  });
  const capture = new ShellCapture(line, clock);
  const heard: number[] = [];
  capture.onMicAudioData((_bytes, ts) => heard.push(ts ?? 0));
  // News goes in through the newest page, and SoundLine drops it when no order with that id is
  // being followed.
  const says = (news: SoundNews) => pages.at(-1)?.onNews(news);
  const chunk = (id: number, ts: number) =>
    says({ kind: 'chunk', id, ts, pcm: new Int16Array(320) });
  const told = () => orders.map(({ kind, id }) => `${kind} ${id}`);
  return { clock, capture, orders, pages, heard, says, chunk, told };
}

test('a side that was open comes back after the page’s death, until it is stopped', async () => {
  const { clock, capture, pages, heard, says, chunk, told } = hearing();
  const opening = capture.startInputCapture('');
  says({ kind: 'opened', id: 1 });
  expect(await opening).toBe(true);
  chunk(1, 10);

  // The crash clears the followers before they are told, so order 1 gets no close: the page that
  // held it is gone. The reopening 500 ms later is what opens the second page.
  pages[0]?.onGone('crashed');
  await clock.advance(500);
  says({ kind: 'failed', id: 2, reason: 'busy' });
  await clock.advance(500);
  says({ kind: 'opened', id: 3 });
  chunk(3, 11);
  capture.stopMicMonitor();
  // Order 3 has just been closed, so this chunk finds no follower. The minute that follows would
  // reveal a reopening as "open 4".
  chunk(3, 12);
  await clock.advance(60_000);

  expect({ heard, pages: pages.length, told: told() }).toEqual({
    heard: [10, 11],
    pages: 2,
    told: ['open 1', 'open 2', 'close 2', 'open 3', 'close 3'],
  });
});

test.each(['is refused', 'gets no answer', 'is given up'])(
  'an opening that %s fails, and leaves no device open',
  async (how) => {
    const { clock, capture, says, told } = hearing();
    const opening = capture.startInputCapture('headset');
    if (how === 'is refused') says({ kind: 'failed', id: 1, reason: 'NotAllowedError' });
    if (how === 'is given up') capture.dispose();
    // Long enough for the 15 s answer limit, and for a retry after 500 ms, which would show as
    // "open 2".
    await clock.advance(60_000);
    expect([await opening, told()]).toEqual([false, ['open 1', 'close 1']]);
  },
);

test('the system’s sound is followed to the headphones, also from an output chosen by name', async () => {
  const { clock, capture, orders, says } = hearing();
  void capture.startOutputCapture('loudspeakers');
  says({ kind: 'opened', id: 1 });
  // A failure after "opened" counts as a loss and not a refusal, so the side tries again.
  says({ kind: 'failed', id: 1, reason: 'the device has changed' });
  await clock.advance(500);
  expect(orders.at(-1)).toEqual({ kind: 'open', id: 2, side: 'output', uid: '' });
});

test('a system on which nothing plays is heard as silence after a second, until it plays again', async () => {
  const { clock, capture, says, chunk } = hearing();
  let heardMs = 0;
  capture.onAudioData((bytes) => {
    // Two bytes make a sample.
    heardMs += (1000 * bytes.length) / 2 / capture.getOutputNativeRate();
  });
  const heardIn = async (ms: number) => {
    heardMs = 0;
    await clock.advance(ms);
    return heardMs;
  };
  void capture.startOutputCapture('');
  says({ kind: 'opened', id: 1 });

  // The tenth reading, at 1000 ms, is still within the limit. The next 30 readings each fill in
  // five chunks of 20 ms, which makes 3000 ms.
  const idle = [await heardIn(1000), await heardIn(3000)];
  // Sets the idle count back to zero. Its own sound isn't in the sum, as `heardIn` starts again
  // from 0.
  chunk(1, 4);
  const playing = await heardIn(1000);
  capture.stopSystemCapture();
  expect([idle, playing, await heardIn(5000)]).toEqual([[0, 3000], 0, 0]);
});
