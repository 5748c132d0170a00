import { expect, test } from 'vitest';
import type { SttChannel } from '#shared/audio/channel';
import { EMPTY_TRANSCRIPT, paragraphRound } from '#shared/interview/transcript-model';
import { reduceTranscript } from '#shared/interview/transcript-reducer';
import { LatencyRecorder } from '#shared/recognition/latency';
import type { TranscriptEvent } from '#shared/recognition/transcript-event';
import { sleep } from '#shared/time/clock';
import { FakeClock } from '#shared/time/testing/fake-clock';
import type { AnswerHooks } from './answers';
import { QuestionWiring, type QuestionWiringDeps } from './wiring';

const WHY = '你为什么离职？';
const WEAK = '你在上家公司负责后端';
const CASE = '如果病人突然室颤，';

function liveRun(own: (clock: FakeClock) => Partial<QuestionWiringDeps> = () => ({})) {
  const clock = new FakeClock(0);
  const latency = new LatencyRecorder();
  const seen = { told: [] as unknown[], marks: [] as string[], log: [] as string[] };
  const triggers: string[] = [];
  const hooks: AnswerHooks[] = [];
  const asks = (verb: string) => (round: number, text: string, ofRound: AnswerHooks) => {
    seen.told.push(`${clock.now()} ${verb} ${round} ${text}`);
    hooks.push(ofRound);
  };
  let rounds = 0;
  let transcript = EMPTY_TRANSCRIPT;
  const show = (event: TranscriptEvent) => {
    transcript = reduceTranscript(transcript, event);
  };
  const wiring = new QuestionWiring({
    clock,
    latency,
    allocateRound: () => ++rounds,
    notify: (name, ...[payload]) => seen.told.push([name, payload]),
    emitTranscript(mark) {
      show(mark);
      seen.marks.push(`${mark.key} ${mark.state} ${mark.round}`);
    },
    answer: asks('answer'),
    regenerate: asks('regenerate'),
    detect: async () => ({ isQuestion: true }),
    turnProb: async () => null,
    autoTrigger: (text) => triggers.push(text),
    provider: () => ({ provider: 'stream-a', model: 'general' }),
    log: (line) => seen.log.push(line),
    ...own(clock),
  });
  wiring.start();
  const hear = (event: TranscriptEvent) => {
    show(event);
    wiring.onTranscript(event);
  };
  const partial = (key: string, text: string, speaker: SttChannel = 'interviewer') =>
    hear({ type: 'partial', speaker, key, text, atMs: 0 });
  const final = (key: string, text: string, speaker: SttChannel = 'interviewer') =>
    hear({ type: 'sentence', speaker, sentence: { key, text, beginMs: 0, endMs: 0 } });

  /** Speech until 1000 ms, with its last partial at `partialAt`. */
  async function speak(partialAt: number, text = '你为什么离职') {
    wiring.onInterviewerSpeech(true);
    await clock.advance(partialAt);
    partial('a', text);
    await clock.advance(1000 - partialAt);
    wiring.onInterviewerSpeech(false);
  }
  const answers = () => seen.told.filter((told) => typeof told === 'string');
  /** The paragraphs on screen, each behind the number of its question. */
  const paragraphs = () =>
    transcript.paragraphs.map((paragraph) => {
      const words = [...paragraph.sentences, ...(paragraph.live ? [paragraph.live] : [])];
      return [paragraphRound(paragraph) ?? '-', ...words.map(({ text }) => text)].join(' ');
    });
  const heard = { partial, final, speak, answers, paragraphs };
  return { clock, latency, wiring, seen, triggers, hooks, ...heard };
}

test('a question is marked, shown and asked 600 ms after the speech end, and its latency is logged', async () => {
  const { clock, seen, hooks, triggers, final, speak, latency } = liveRun();
  await speak(500);
  await clock.advance(200);
  final('a', ` ${WHY} `);
  final('mine', '你们为什么招人？', 'me');
  final('empty', ' ');
  await clock.advance(700);
  hooks[0]?.onFirstChunk();
  hooks[0]?.onFirstChunk();

  expect(seen).toEqual({
    marks: ['a candidate 0', 'a candidate 0', 'a committed 1'],
    told: [
      ['question:new', { text: WHY, roundNum: 1, sourceType: 'voice' }],
      `1600 answer 1 ${WHY}`,
    ],
    log: [latency.line(1)],
  });
  expect(latency.line(1)).toMatch(/e2q=600.*e2a=900.*asrLag=200/);
  expect(triggers).toEqual([WHY]);
});

test('a late final that says something else rewords an early round and has it answered anew', async () => {
  const { clock, seen, hooks, final, speak, latency } = liveRun();
  await speak(900);
  await clock.advance(500);
  hooks[0]?.onFirstChunk();
  const text = '你期望的薪资是多少？';
  final('a', text);
  final('a', WHY);

  expect(seen.told.slice(2)).toEqual([
    ['question:round-state', { roundNum: 1, state: 'regenerated', text }],
    `1500 regenerate 1 ${text}`,
    ['question:text', { roundNum: 1, text: WHY }],
  ]);
  expect(seen.marks.at(-1)).toBe('a committed 1');
  expect(JSON.stringify(latency.summary())).toMatch(/"autoRegenerate":1,"earlyRewritten":1/);
});

test('a question of several sentences stays in one paragraph, apart from what is said next', async () => {
  const { clock, partial, final, paragraphs } = liveRun();
  final('a', CASE);
  await clock.advance(1000);
  final('b', '你第一步做什么？');
  await clock.advance(1000);
  partial('c', '不着急');
  expect(paragraphs()).toEqual([`1 ${CASE} 你第一步做什么？`, '- 不着急']);
});

test.each([
  ['你第一步做什么？', '你第一步做什么？'],
  ['啊？', '你第一步做什么'],
  ['呃。', '你第一步做什么'],
])('what was asked early stays where it is when %s is final', async (text, shown) => {
  const { clock, wiring, seen, partial, final, speak, paragraphs } = liveRun();
  for (const active of [true, false]) wiring.onInterviewerSpeech(active);
  final('case', CASE);
  await speak(900, '你第一步做什么');
  await clock.advance(500);
  expect(paragraphs()).toEqual([`1 ${CASE} 你第一步做什么`]);
  partial('next', '不着急');
  final('a', text);
  expect(paragraphs()).toEqual([`1 ${CASE} ${shown}`, '- 不着急']);
  expect(seen.told.slice(2)).toEqual(
    text === shown ? [['question:text', { roundNum: 1, text: CASE + text }]] : [],
  );
});

test('who answers before the question is final stands below it', async () => {
  const { clock, partial, final, speak, paragraphs } = liveRun();
  partial('greeting', '你好', 'me');
  await speak(900);
  await clock.advance(500);
  partial('answer', '因为', 'me');
  final('a', WHY);
  expect(paragraphs()).toEqual(['- 你好', `1 ${WHY}`, '- 因为']);
});

test('what a question grows by is marked, too', async () => {
  const { clock, final, paragraphs, answers } = liveRun();
  final('a', '你怎么看，');
  await clock.advance(3000);
  final('b', '比如和医生的配合。');
  expect(answers()).toEqual([
    '2500 answer 1 你怎么看，',
    '3000 regenerate 1 你怎么看，比如和医生的配合。',
  ]);
  expect(paragraphs()).toEqual(['1 你怎么看，', '1 比如和医生的配合。']);
});

test('a question that the server found unfinished is asked whole, once a pause is over too', async () => {
  const { clock, wiring, hooks, final, answers } = liveRun();
  final('a', WHY);
  await clock.advance(1000);
  wiring.pause();
  hooks[0]?.onSkipped('incomplete');
  final('b', '去创业。');
  expect(answers()).toHaveLength(1);
  wiring.resume();
  expect(answers().slice(1)).toEqual([`1000 regenerate 1 ${WHY}去创业。`]);
});

test.each([
  [500, '如果有学生一直在讲话。你怎么办？'],
  [60_000, '你怎么办？'],
])('a case told %i ms ago, before a pause of the interview, gives: %s', async (pauseMs, asked) => {
  const { clock, wiring, final, answers } = liveRun();
  final('a', '如果有学生一直在讲话。');
  wiring.pause();
  await clock.advance(pauseMs);
  wiring.resume();
  final('b', '你怎么办？');
  await clock.advance(1000);
  expect(answers()).toEqual([`${pauseMs + 600} answer 1 ${asked}`]);
});

test.each<[string, (clock: FakeClock) => QuestionWiringDeps['detect'], number]>([
  ['is too slow', (clock) => () => sleep(clock, 2500).then(() => ({ isQuestion: false })), 4500],
  ['fails', () => () => Promise.reject(new Error('offline')), 2500],
  ['throws', () => () => JSON.parse('{'), 2500],
])('a weak question is shown as uncertain when its check %s', async (_, detect, atMs) => {
  const { clock, seen, final } = liveRun((time) => ({ detect: detect(time) }));
  final('a', WEAK);
  await clock.advance(6000);
  expect(seen.told).toEqual([
    ['question:new', { text: WEAK, roundNum: 1, sourceType: 'voice', uncertain: true }],
    `${atMs} answer 1 ${WEAK}`,
  ]);
  expect(seen.log).toEqual(['[QuestionTurn] detect failed, shown as uncertain round=1 count=1']);
});

test.each([
  ['shortens the window', true, false, 1250],
  ['is not asked for when the server has switched it off', false, false, 1600],
  ['is dropped when the interviewer has spoken since', true, true, 1800],
])('the end-of-turn probability %s', async (_, isOn, speaksAgain, atMs) => {
  const probabilities = [0.9];
  const { clock, wiring, final, speak, answers } = liveRun((time) => ({
    turnProb: () => sleep(time, 130).then(() => probabilities.shift()),
  }));
  wiring.setTurnConfig({}, isOn);
  await speak(500);
  if (speaksAgain) for (const active of [true, false]) wiring.onInterviewerSpeech(active);
  await clock.advance(200);
  final('a', WHY);
  await clock.advance(2000);
  expect(answers()).toEqual([`${atMs} answer 1 ${WHY}`]);
});

test('the server’s tuning applies once for each revision, and what it leaves out is the default again', async () => {
  const { clock, wiring, final, answers } = liveRun();
  const applied = [
    wiring.setTurnConfig({ confirmMs: 300 }, true, 1),
    wiring.setTurnConfig({}, true, 1),
  ];
  final('a', WHY);
  await clock.advance(10_000);
  applied.push(wiring.setTurnConfig({}, true, 2));
  final('b', '你期望的薪资是多少？');
  await clock.advance(1000);
  expect(applied).toEqual([true, false, true]);
  expect(answers()).toEqual([`300 answer 1 ${WHY}`, '10600 answer 2 你期望的薪资是多少？']);
});

test('a pause stops the window where it is, and keeps the last 500 results for afterwards', async () => {
  const { clock, wiring, final, answers, triggers } = liveRun();
  final('a', WHY);
  await clock.advance(200);
  wiring.pause();
  for (let n = 0; n < 600; n++) final(`said-${n}`, '嗯');
  await clock.advance(60_000);
  expect([answers(), triggers]).toEqual([[], [WHY]]);

  wiring.resume();
  await clock.advance(1000);
  expect([answers(), triggers.length]).toEqual([[`60600 answer 1 ${WHY}`], 501]);
});

test('600 ms of the user’s speech commit an unfinished question; a pause times them anew', async () => {
  const { clock, wiring, final, answers } = liveRun();
  final('a', '你为什么离职，然后');
  wiring.onMeSpeech(true);
  await clock.advance(500);
  wiring.pause();
  wiring.resume();
  await clock.advance(1000);
  expect(answers()).toEqual(['1100 answer 1 你为什么离职，然后']);
});

test('a window or a log that fails does not cost the answer', async () => {
  const broken = () => {
    throw new Error('gone');
  };
  const { clock, seen, final } = liveRun(() => ({
    notify: broken,
    autoTrigger: broken,
    debug: broken,
  }));
  final('a', WHY);
  await clock.advance(600);
  expect(seen.told).toEqual([`600 answer 1 ${WHY}`]);
  expect(seen.log).toEqual([
    '[QuestionTurn] autoTrigger failed: gone',
    '[QuestionTurn] notify failed: gone',
  ]);
});

test.each([
  ['retire', [`3000 answer 1 ${WEAK}`]],
  ['dispose', []],
] as const)(
  'after %s a verdict on its way gives %j, and no timer is left',
  async (end, expected) => {
    const { clock, wiring, final, answers } = liveRun((time) => ({
      detect: () => sleep(time, 500).then(() => ({ isQuestion: true })),
    }));
    final('a', WEAK);
    await clock.advance(2600);
    wiring[end]();
    wiring.start();
    await clock.advance(500);
    expect([answers(), clock.waiting]).toEqual([expected, 0]);
  },
);
