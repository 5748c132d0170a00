import type { SttChannel } from '#shared/audio/channel';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import { startInterview } from './in-interview';
import { startQuorvel } from './quorvel';

/** An interview as the core tells it to the floating window, to be played at any speed. */

export type Told = { [Name in EventName]: [Name, ...EventArgs<Name>] }[EventName];

const QUESTION = '如果列表有一万条数据，每条还能展开，你会从哪些地方入手，保证滚动不卡？';

export const ANSWER = `只渲染看得见的几十行，展开后再补量高度。

1. **虚拟列表**：只挂载可视区和上下各 5 行
2. **动态高度**：展开时量真实高度，更新位置缓存
3. **减少重渲染**：行组件单独记忆，展开状态按行存

\`\`\`ts
const rows = useMemo(() => visibleRows(offsets, scrollTop), [offsets, scrollTop]);
\`\`\`

上线后，一万条订单滚动时稳定在 60 帧，内存也降了四成。如果追问图片撑高怎么办，可以说：先按宽高比占住位置，图片到了不用再量。`;

const REPLIES = [
  '好的，这个我们正好做过，当时是商家后台的订单列表。',
  '思路是只渲染看得见的几十行，用 ResizeObserver 量行高。',
  '展开以后会重新量一次，再把后面每一行的位置都往下推。',
];

/** So 200 rounds take three hours. */
const ROUND_MS = 54_000;
const EXCHANGES_A_ROUND = 3;

export async function openInterview() {
  const quorvel = await startQuorvel();
  const { floating: page } = await startInterview(quorvel);
  const { id } = await quorvel.windowOf(page);
  await page.locator('[data-phase=idle]').waitFor();
  const tell = (...events: Told[]) => quorvel.shell.ask('tellPage', id, events);
  return { quorvel, page, tell };
}

export function speaking(speaker: SttChannel, key: string, text: string): Told {
  return ['stt:transcript', { type: 'partial', speaker, key, text, atMs: 0 }];
}

export function said(speaker: SttChannel, key: string, text: string, beginMs: number): Told {
  const sentence = { key, text, beginMs, endMs: beginMs + 4000 };
  return ['stt:transcript', { type: 'sentence', speaker, sentence }];
}

export function asked(round: number, text = QUESTION): Told[] {
  const key = `question ${round}`;
  return [
    said('interviewer', key, text, round * ROUND_MS),
    ['stt:transcript', { type: 'question', key, round, state: 'committed' }],
    ['question:new', { roundNum: round, text, sourceType: 'voice' }],
  ];
}

export function written(roundNum: number, chunk: string, isEnd = false): Told {
  return ['answer:chunk', { roundNum, chunk, isEnd }];
}

/** A question, its answer, and the talk until the next one. */
export function wholeRound(round: number): Told[] {
  const talk = Array.from({ length: EXCHANGES_A_ROUND }, (_, turn) => {
    const atMs = round * ROUND_MS + 5000 + turn * 16_000;
    return [
      ...REPLIES.map((text, at) => said('me', `${round}.${turn}.${at}`, text, atMs + at * 4000)),
      said('interviewer', `${round}.${turn}`, '这个思路可以，你接着说。', atMs + 12_000),
    ];
  });
  return [...asked(round), written(round, ANSWER, true), ...talk.flat()];
}
