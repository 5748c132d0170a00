/*
 * Drives a QuestionTurnMachine through scripted interviews and compares the commands it returns,
 * each written as a line with its time. The interviewer helper keeps the clock, ticks the machine
 * on a 50 ms grid and records the commands in one shared list. Its verbs return themselves, so a
 * test reads as a chain of events that ends with outcome or lines. Time moves only through at,
 * which outcome calls too; the other verbs act at the moment reached so far. Expected times are
 * thus the sum of an event and a window, taken at the next tick unless an input itself brought the
 * command.
 */
import { describe, expect, test } from 'vitest';
import { DEFAULT_TURN_CONFIG } from '#shared/questions/turn-config';
import { QuestionTurnMachine } from './machine';
import type { TurnCommand, TurnSentence } from './records';

const WHY = '你为什么离职？';
const SALARY = '你期望的薪资是多少？';
const WEAK = '你在上家公司负责后端';

function lineOf(command: TurnCommand): string {
  switch (command.type) {
    case 'commit':
      return `round ${command.round} ${command.path}${command.uncertain ? ' uncertain' : ''}: ${command.text}`;
    case 'candidate-cleared':
      return `${command.reason}: ${command.keys}`;
    case 'followed-up':
      return `followed-up ${command.round}`;
    case 'candidate':
    case 'detect':
      return `${command.type}: ${command.text}`;
    default:
      return `${command.type} ${command.round}: ${command.text}`;
  }
}

/** An interviewer whose words reach a machine that ticks every 50 ms. */
function interviewer() {
  let [now, rounds] = [0, 0];
  const machine = new QuestionTurnMachine({ ...DEFAULT_TURN_CONFIG }, () => ++rounds);
  const lines: string[] = [];
  const note = (commands: TurnCommand[]) => {
    lines.push(...commands.map((command) => `${now} ${lineOf(command)}`));
    return verbs;
  };
  // The verbs are closures that never use "this", so a bare talk.starts can be handed on as a
  // callback.
  const verbs = {
    at(atMs: number) {
      // Ticks fall on multiples of 50 after the current time, up to and including the target: from
      // 1210 the first is 1250. Starting one step later avoids ticking the same time twice, and an
      // input at the target comes after that time's tick.
      for (let tickAt = now - (now % 50) + 50; tickAt <= atMs; tickAt += 50) {
        now = tickAt;
        note(machine.tick(now));
      }
      now = atMs;
      return verbs;
    },
    starts: () => note(machine.speechStart(now)),
    stops: () => note(machine.speechEnd(now)),
    partial: (key: string, text: string) => note(machine.partial(key, text, now)),
    final: (key: string, text: string, more: Partial<TurnSentence> = {}) =>
      note(machine.sentence({ key, text, beginMs: now - 800, endMs: now, ...more }, now)),
    emptyFinal: (key: string) => note(machine.closeKey(key, now)),
    turnProb: (p: number) => note(machine.turnProb(p, now)),
    userAnswers: (sinceMs = now) => note(machine.speakerChange(now, sinceMs)),
    verdict: (keys: string[], isQuestion: boolean, refined?: string) =>
      note(machine.detectResult(keys, isQuestion, refined, now)),
    checkFails: (keys: string[]) => note(machine.detectFailed(keys, now)),
    answerBegins(round: number) {
      machine.answerStarted(round, now);
      return verbs;
    },
    serverSkips: (round: number, kind: 'incomplete' | 'duplicate' = 'incomplete') =>
      note(machine.answerSkipped(round, kind, now)),
    /** Speech until 1000 ms, whose final comes 200 ms later. */
    asks: (text: string) =>
      verbs.starts().at(300).partial('a', '你').at(1000).stops().at(1200).final('a', text),
    /** All that happens until things have come to rest, apart from the announcements of candidates. */
    outcome: () => verbs.at(now + 5000) && lines.filter((line) => !line.includes(' candidate: ')),
    lines,
  };
  return verbs;
}

describe('the confirmation window', () => {
  // The speech of asks ends at 1000, and the window counts from there, not from the final at 1200.
  // A question with its mark waits 600 ms, or goes at once when 0.9 arrives at 1250. With 0.3 the
  // same question without its mark waits 1200 ms. The request waits 750 ms, which a high
  // probability does not shorten.
  test.each([
    [WHY, undefined, 1600],
    [WHY, 0.9, 1250],
    [WHY, 0.3, 1600],
    ['你为什么离职。', 0.3, 2200],
    ['说一下你的项目经历。', undefined, 1750],
    ['说一下你的项目经历。', 0.9, 1750],
    ['说一下你的项目经历。', 0.3, 2200],
  ])('%s with an end-of-turn probability of %s is committed at %i', (text, p, atMs) => {
    const talk = interviewer().asks(text).at(1250);
    if (p) talk.turnProb(p);
    expect(talk.outcome()).toEqual([`${atMs} round 1 sentence: ${text}`]);
  });

  test('runs from the final when no speech end is known', () => {
    // Without a speech end the 600 ms count from the final: 1210 + 600 is 1810, and the next tick
    // is at 1850.
    expect(interviewer().at(1210).final('a', WHY).at(2000).lines).toEqual([
      `1210 candidate: ${WHY}`,
      `1850 round 1 sentence: ${WHY}`,
    ]);
  });

  test('an unfinished question collects what follows, with a blank between English words', () => {
    // The partial at 900 counts as text and puts off the fallback from 2500 to 3400, so the final
    // at 3300 still finds the candidate open.
    const talk = interviewer().final('a', 'Can you walk me through').at(900).partial('b', 'your');
    expect(talk.at(3300).final('b', 'your last project?').outcome()).toEqual([
      expect.stringMatching(/round 1 sentence: Can you walk me through your last project\?$/),
    ]);
  });

  test('an unfinished question is committed after 2500 ms of silence, or when the user answers', () => {
    expect(interviewer().final('a', '你为什么离职，然后').outcome()).toEqual([
      '2500 round 1 fallback: 你为什么离职，然后',
    ]);
    expect(interviewer().final('a', '你为什么离职，然后').at(700).userAnswers().outcome()).toEqual([
      '700 round 1 speaker-change: 你为什么离职，然后',
    ]);
  });

  test('a correction takes the candidate back', () => {
    expect(interviewer().final('a', WHY).at(300).final('b', '不对。').outcome()).toEqual([
      '300 superseded: a',
      '900 not-question: b',
    ]);
  });

  test('a final that would make the question too long begins the next one', () => {
    // This has 119 characters, and SALARY would add 10. The first candidate is therefore committed
    // as soon as the second final comes at 100, and the second question gets its own 600 ms from
    // there.
    const long = `${'请'.repeat(112)}${WHY}`;
    expect(interviewer().final('a', long).at(100).final('b', SALARY).outcome()).toEqual([
      `100 round 1 sentence: ${long}`,
      '700 followed-up 1',
      `700 round 2 sentence: ${SALARY}`,
    ]);
  });

  // Both questions wait 600 ms, so laterMs is also the distance between their commits. Below
  // 30,000 ms the repetition is a duplicate, at exactly 30,000 a new round. At 60,050 the first
  // round is no longer reported as followed up.
  test.each([
    [29_950, ['30550 duplicate: b']],
    [30_000, ['30600 followed-up 1', `30600 round 2 sentence: ${WHY}`]],
    [60_050, [`60650 round 2 sentence: ${WHY}`]],
  ])('the same question %i ms later gives %j', (laterMs, expected) => {
    const talk = interviewer().final('a', WHY).at(laterMs).final('b', WHY);
    expect(talk.outcome().slice(1)).toEqual(expected);
  });
});

describe('the early path', () => {
  const trailsOff = (partialAt: number, text = '你为什么离职') =>
    interviewer().starts().at(partialAt).partial('a', text).at(1000).stops();

  test('takes a partial that has settled, and waits for the final of one that is older', () => {
    expect(trailsOff(900).outcome()).toEqual(['1400 round 1 early: 你为什么离职']);
    expect(trailsOff(500).at(1200).final('a', WHY).outcome()).toEqual([
      `1600 round 1 sentence: ${WHY}`,
    ]);
  });

  test('leaves alone an open request, half a sentence, and a turn that is likely to go on', () => {
    const left = [
      trailsOff(900, '说一下你的项目经历'),
      trailsOff(900, '你为什么离职，'),
      trailsOff(900).turnProb(0.2),
    ];
    expect(left.flatMap((talk) => talk.outcome())).toEqual([]);
  });

  test('withdraws a partial that changes, and takes it again', () => {
    expect(trailsOff(900).at(1200).partial('a', '你为什么离开杭州').outcome()).toEqual([
      '1200 superseded: a',
      '1600 round 1 early: 你为什么离开杭州',
    ]);
  });

  test('goes by the final when that comes in time', () => {
    // At 1200 the early candidate exists but its 400 ms since the speech end are not over, so the
    // final still decides: it can supply the text, settle the question at once after a high
    // probability, or take it back.
    const early = () => trailsOff(900).at(1200);
    expect(early().final('a', WHY).outcome()).toEqual([`1400 round 1 early: ${WHY}`]);
    expect(early().turnProb(0.9).final('a', WHY).outcome()).toEqual([
      `1200 round 1 sentence: ${WHY}`,
    ]);
    expect(early().final('a', '今天天气不错。').outcome()).toEqual(['1200 not-question: a']);
    expect(early().emptyFinal('a').outcome()).toEqual(['1200 superseded: a']);
  });

  // The question went out at 1400 without its mark. A different question 900 ms after the answer
  // began causes a new answer; 1500 ms after, only the text changes. A final that adds no more
  // than the mark updates the text, and an equal one does nothing.
  test.each([
    [SALARY, 2400, ['update-question', 'regenerate']],
    [SALARY, 3000, ['update-question']],
    [WHY, 2400, ['update-question']],
    ['你为什么离职', 2400, []],
  ])('a late final %s at %i, with an answer since 1500, gives %j', (text, atMs, types) => {
    const talk = trailsOff(900).at(1500).answerBegins(1).at(atMs).final('a', text);
    expect(talk.outcome().slice(1)).toEqual(types.map((type) => `${atMs} ${type} 1: ${text}`));
  });

  test('a late final that says more is asked before any answer has begun, however late it is', () => {
    const whole = '你为什么离职去创业，而不是继续做技术？';
    expect(trailsOff(900).at(4000).final('a', whole).outcome().slice(1)).toEqual([
      `4000 update-question 1: ${whole}`,
      `4000 regenerate 1: ${whole}`,
    ]);
  });
});

describe('a question that the server finds unfinished', () => {
  const HEAD = '你为什么离开上一家公司？';
  const [MORE, REST] = ['去创业。', '而不是继续做技术呢？'];
  type Talk = ReturnType<typeof interviewer>;
  const asked = (talk: Talk) => talk.outcome().filter((line) => /regenerate|round/.test(line));

  // Round 1 is committed at 600, and each story goes on from 700. After a skip the next final
  // joins at once, as at 2500; a skip that comes later picks up a final already heard, as at 3000.
  // If the rest is a candidate at that moment, it joins when its window ends at 3100. Once an
  // answer has begun or the user has spoken, the next question gets a round of its own.
  test.each<[string, (talk: Talk) => Talk, string[]]>([
    [
      'after each pause, until an answer begins',
      (talk) =>
        talk
          .at(1000)
          .serverSkips(1)
          .at(2500)
          .final('b', MORE)
          .at(3200)
          .serverSkips(1)
          .at(6000)
          .final('c', REST)
          .answerBegins(1)
          .at(9000)
          .final('d', SALARY),
      [
        `2500 regenerate 1: ${HEAD}${MORE}`,
        `6000 regenerate 1: ${HEAD}${MORE}${REST}`,
        `9600 round 2 sentence: ${SALARY}`,
      ],
    ],
    [
      'at once when the rest has come before the server’s slow reply',
      (talk) => talk.at(2500).final('b', MORE).at(3000).serverSkips(1),
      [`3000 regenerate 1: ${HEAD}${MORE}`],
    ],
    [
      'under the number of the rest when that was taken for a question',
      (talk) => talk.at(2500).final('b', REST).at(3500).serverSkips(1).at(4500).serverSkips(1),
      [`3100 round 2 sentence: ${REST}`, `3500 regenerate 2: ${HEAD}${REST}`],
    ],
    [
      'when the rest is about to become a question',
      (talk) => talk.at(2500).final('b', REST).at(2700).serverSkips(1),
      [`3100 regenerate 1: ${HEAD}${REST}`],
    ],
    [
      'when its own final says more, but not for a mere mark',
      (talk) =>
        talk.at(1000).serverSkips(1).final('a', `${HEAD}？`).at(1200).final('a', `${HEAD}${MORE}`),
      [`1200 regenerate 1: ${HEAD}${MORE}`],
    ],
    [
      'after a long silence',
      (talk) => talk.at(1000).serverSkips(1).at(15_000).final('b', REST),
      [`15000 regenerate 1: ${HEAD}${REST}`],
    ],
    [
      'as a new one when it is repeated after the user has said something',
      (talk) => talk.at(1000).serverSkips(1).userAnswers().at(7000).final('b', HEAD),
      [`7600 round 2 sentence: ${HEAD}`],
    ],
  ])('is asked whole %s', (_, goOn, expected) => {
    expect(asked(goOn(interviewer().final('a', HEAD).at(700))).slice(1)).toEqual(expected);
  });

  test('may be asked anew once more when its answer would only have been a repetition', () => {
    const talk = interviewer().final('a', HEAD).at(1500).final('b', '我的意思是去创业');
    // The final at 1500 adds to the round and uses up its one new answer. A skip as duplicate
    // gives that back, so c can bring another: with the round itself, three lines.
    talk.serverSkips(1, 'duplicate').at(2500).final('c', '我是说自己开公司');
    expect(asked(talk)).toHaveLength(3);
  });
});

describe('a weak sentence', () => {
  const checked = () => interviewer().final('a', '我们在做电商。').final('b', WEAK).at(2600);
  const asked = `2500 detect: 我们在做电商。${WEAK}`;

  test('goes to the server with the final before it, and becomes what the server makes of it', () => {
    expect(checked().verdict(['a', 'b'], true, ` ${WHY} `).outcome()).toEqual([
      asked,
      `2600 round 1 fallback: ${WHY}`,
    ]);
    expect(checked().checkFails(['a', 'b']).outcome()).toEqual([
      asked,
      `2600 round 1 fallback uncertain: 我们在做电商。${WEAK}`,
    ]);
  });

  test('goes there with the final before it after a long pause, too', () => {
    const talk = interviewer().final('a', '我们在做电商。').at(4000).final('b', WEAK);
    expect(talk.outcome()).toEqual([`6500 detect: 我们在做电商。${WEAK}`]);
  });

  test('in English goes there with a blank after the final before it', () => {
    const talk = interviewer().final('a', 'We run a shop.').final('b', 'You led the backend team');
    expect(talk.outcome()).toEqual(['2500 detect: We run a shop. You led the backend team']);
  });

  test('is dropped by a no, and by a verdict that is late or for other keys', () => {
    // In the second talk the user's answer has dropped the check before its verdict comes; in the
    // third the same keys in another order do not match the check.
    const dropped = [
      checked().verdict(['a', 'b'], false),
      checked().userAnswers().verdict(['a', 'b'], true),
      checked().verdict(['b', 'a'], true),
    ];
    expect(dropped.map((talk) => talk.outcome())).toEqual([[asked], [asked], [asked]]);
  });

  // The weak sentence ends at 0, so beginMs is the pause. 1500 is still within the lead-in gap; at
  // 1501 the sentence counts as said before a breath and is too short to be a case. A trailing
  // comma bears the breath, but everything told is dropped after more than 1500 + 2500 ms, which
  // 4000 just fails to reach.
  test.each([
    [WEAK, 1500, WEAK + WHY],
    [WEAK, 1501, WHY],
    [`${WEAK}，`, 4000, `${WEAK}，${WHY}`],
  ])('%s leads into a question that begins %i ms later: %s', (weak, beginMs, question) => {
    const talk = interviewer().final('a', weak).at(2000).final('b', WHY, { beginMs });
    expect(talk.outcome()).toEqual([`2600 round 1 sentence: ${question}`]);
  });

  test('joins a question that comes during its check, and is not asked a second time', () => {
    const talk = checked().at(4000).final('c', WHY).verdict(['a', 'b'], true);
    expect(talk.outcome()).toEqual([asked, `4600 round 1 sentence: ${WEAK}${WHY}`]);
  });

  test('is shown as uncertain when the next check takes the place of its own', () => {
    // Only one check can be open. The final at 2600 needs one at 5100, so the first, still without
    // a verdict, is settled as failed before the second is sent.
    expect(checked().final('c', '你带过三个人的团队').outcome().slice(1)).toEqual([
      `5100 round 1 fallback uncertain: 我们在做电商。${WEAK}`,
      '5100 detect: 你带过三个人的团队',
    ]);
  });
});

// Talk about the call leaves the silence running: the remark at 2000 does not move the check of
// the words from 0, which would otherwise come at 4500.
test.each([
  ['你能再说一遍吗？', WHY, `600 round 1 sentence: ${WHY}`],
  ['能听到吗？', '政治面貌', '2500 detect: 政治面貌'],
])('%s neither asks nor takes anything from %s', (remark, before, expected) => {
  const talk = interviewer().final('a', before).at(2000).final('b', remark);
  expect(talk.outcome()).toEqual([expected]);
});

describe('a case that is told before a pause', () => {
  const [CASE, DO] = ['有学生上课一直在讲话，', '你怎么办？'];
  type Talk = ReturnType<typeof interviewer>;

  /** Each text takes a second and has a key of its own; its final comes so much later. */
  function says(talk: Talk, finalMs: number, ...breaths: [beginMs: number, text: string][]): Talk {
    // Events of neighbouring texts can overlap, hence the sorting. With a finalMs of 200 the final
    // comes before the speech end at 1300, with 900 it comes after, at 1900. One text's speech end
    // is 300 ms late and the next one's start 250 ms, so the measured pause is 50 ms shorter than
    // the one between the words.
    const events = breaths.flatMap(([beginMs, text]): [number, () => Talk][] => [
      [beginMs + 250, talk.starts],
      [beginMs + 1150, () => talk.partial(text, text.slice(0, -1))],
      [beginMs + 1300, talk.stops],
      [beginMs + 1000 + finalMs, () => talk.final(text, text)],
    ]);
    for (const [atMs, happens] of events.sort(([one], [other]) => one - other)) {
      talk.at(atMs);
      happens();
    }
    return talk;
  }
  // A question taken early may have no mark yet, so a closing ？ is cut off before comparing. Other
  // lines, such as a duplicate or a regenerate, yield nothing.
  const asked = (talk: Talk) =>
    talk.outcome().flatMap((line) => /round \d \w+: (.+?)？?$/.exec(line)?.[1] ?? []);

  test.each([
    [[CASE], 800],
    [['有学生一直在讲话。', '如果他不听。'], 1400],
    [['单位要办一场比赛。', '领导让你负责。'], 600],
    [['有个老人不肯吃药。'], 800],
    [['上课了。', CASE], 3900],
  ])('%j is asked with its question %i ms later, however late the finals come', (told, pauseMs) => {
    const begins = told.map((text, at): [number, string] => [at * 1500, text]);
    const question: [number, string] = [told.length * 1500 - 500 + pauseMs, DO];
    for (const finalMs of [200, 900]) {
      const talk = says(interviewer(), finalMs, ...begins, question);
      expect(asked(talk)).toEqual([`${told.join('')}你怎么办`]);
    }
  });

  // Speech ends at 1300 and starts again 250 ms after beginMs. For 2800 the pause is 1750 ms,
  // which the trailing comma of CASE bears; for 5200 it is 4150 ms, more than the 4000 after which
  // everything told is dropped.
  test.each([
    ['is kept when the user only agrees meanwhile', 2800, [`${CASE}你怎么办`]],
    ['is left out after a long silence', 5200, ['你怎么办']],
  ])('%s', (_, beginMs, questions) => {
    for (const finalMs of [200, 900]) {
      const talk = says(interviewer(), finalMs, [0, CASE]).userAnswers();
      expect(asked(says(talk, finalMs, [beginMs, DO]))).toEqual(questions);
    }
  });

  test('is no remark about the call', () => {
    const talk = says(interviewer(), 200, [0, '诶，你是不是没开麦。'], [2000, '你期望薪资多少？']);
    expect(asked(talk)).toEqual(['你期望薪资多少']);
  });

  test('waits for its own question while another one is being asked', () => {
    expect(asked(says(interviewer(), 200, [0, WHY], [1400, CASE], [3200, DO]))).toEqual([
      '你为什么离职',
      `${CASE}你怎么办`,
    ]);
  });

  test('stands in the next question only, when the final of the one before comes late', () => {
    // The final b is added first, but its first text came at 1500 and that of a at 0. It is
    // therefore left out of a's question and stays for c.
    const talk = interviewer().partial('a', '你为什么离职').at(1500).final('b', CASE).at(1700);
    expect(asked(talk.final('a', WHY).at(2800).final('c', DO))).toEqual([
      '你为什么离职',
      `${CASE}你怎么办`,
    ]);
  });

  test('goes to the server with a question that only the server can tell', () => {
    const told = [
      '有个孩子不肯午睡。',
      '园长要求安静。',
      '别的孩子也跟着闹。',
      '换成是你，你啷个弄。',
    ];
    const breaths = told.map((text, at): [number, string] => [at * 1600, text]);
    expect(says(interviewer(), 200, ...breaths).outcome()).toEqual([
      expect.stringContaining(`detect: ${told.join('')}`),
    ]);
  });

  const told = (chars: number): string => `${'很'.repeat(chars - 1)}。`;
  // Marks do not count, so the first pair has 12 + 13 = 25 characters and the second 24. In the
  // third, 39 + 199 + 301 makes 539; without the first sentence it is exactly 500, which is kept.
  // The last number says how many sentences are lost.
  test.each([
    ['from 25 characters on', [told(13), told(14)], 0],
    ['not when it is shorter', [told(13), told(13)], 1],
    ['as far as 500 characters', [told(40), told(200), told(302)], 1],
  ])('bears long breaths %s', (_, sentences, from) => {
    const breaths = sentences.map((text, at): [number, string] => [at * 3500, text]);
    const talk = says(interviewer(), 200, ...breaths, [sentences.length * 3500 - 2000, DO]);
    expect(asked(talk)).toEqual([`${sentences.slice(from).join('')}你怎么办`]);
  });

  test('makes a new question of one that was just asked about another case', () => {
    // Without marks each case has 25 characters, just enough to outlast a breath. The question has
    // three different endings because says uses the text as the key, and an equal key would stand
    // for the utterance already committed.
    const [ONE, OTHER] = [`第一题，${told(23)}`, `第二题，${told(23)}`];
    const talk = says(
      interviewer(),
      200,
      [0, ONE],
      [1600, DO],
      [5000, OTHER],
      [6600, '你怎么办。'],
    );
    expect(asked(says(talk, 200, [12_000, '你怎么办']))).toEqual([
      `${ONE}你怎么办`,
      `${OTHER}你怎么办。`,
    ]);
  });

  test.each(['你先做个自我介绍吧', '你有什么想问我的吗', 'Do you have any questions for us'])(
    'is left out of what everybody is asked: %s',
    (question) => {
      const talk = says(
        interviewer(),
        200,
        [0, `我们公司是做支付的，${told(23)}`],
        [1600, question],
      );
      expect(asked(talk)).toEqual([question]);
    },
  );

  test('is asked whole, however long, and leaves room for a second question about it', () => {
    // The case has 116 + 11 characters and the questions 5 + 4, together 136. That is more than
    // the 129 that are too long for two plain questions, so what leads up to a question does not
    // count towards its limit.
    const long = `${'很'.repeat(115)}。`;
    const talk = says(interviewer(), 200, [0, long], [1500, CASE], [3000, DO], [4400, '为什么？']);
    expect(asked(talk)).toEqual([`${long}${CASE}${DO}为什么`]);
  });

  test('comes back with the words that take the place of a partial', () => {
    const talk = says(interviewer(), 200, [0, CASE]).at(2000).starts().at(2900);
    talk.partial('b', '你怎么办').at(3000).stops().at(3200).partial('b', '你怎么办呢');
    expect(talk.outcome()).toEqual([
      `3200 superseded: ${CASE},b`,
      `3600 round 1 early: ${CASE}你怎么办呢`,
    ]);
  });

  test('is not needed for noticing that its question is only repeated', () => {
    const asksOnce = () => says(interviewer(), 200, [0, CASE], [1800, DO]).at(9000);
    expect(asksOnce().final('again', DO).outcome().at(-1)).toBe('9600 duplicate: again');
    const calms = asksOnce().final('calm', '没关系。').at(9800).final('again', DO);
    expect(calms.outcome().at(-1)).toBe('10400 duplicate: calm,again');
  });

  test.each(['为什么？', '为什么呢？', 'Why?'])('a mere %s after a remark is asked anew', (why) => {
    const talk = says(interviewer(), 200, [0, WEAK], [1800, why]).at(9000).final('again', why);
    expect(talk.outcome().at(-1)).toBe(`9600 round 2 sentence: ${why}`);
  });
});

describe('an interviewer who goes on', () => {
  const goesOn = () => interviewer().final('a', WHY).at(300).partial('b', '比如').at(1000);

  test('holds the candidate until the next final, which may belong to it', () => {
    expect(goesOn().final('b', '比如最近的一次。').outcome()).toEqual([
      `1600 round 1 sentence: ${WHY}比如最近的一次。`,
    ]);
  });

  test('holds it only once, and for 1200 ms at most', () => {
    // The final b does not belong to the question and ends the hold at 1000, from where 600 ms
    // run; the partial at 1200 cannot hold it again. Without a final the hold lasts until 300 +
    // 1200, and 600 ms more give 2100.
    const aside = goesOn()
      .final('b', '我这边先把门关上，外面实在有点吵。')
      .at(1200)
      .partial('c', '外面');
    expect(aside.outcome()).toEqual([`1600 round 1 sentence: ${WHY}`]);
    expect(goesOn().outcome()).toEqual([`2100 round 1 sentence: ${WHY}`]);
  });

  test('with a sound that brings no words delays the question by the hold alone', () => {
    // The hold ends at 1500 + 1200, and the window is not run a second time after it.
    expect(interviewer().asks(WHY).at(1500).starts().outcome()).toEqual([
      `2700 round 1 sentence: ${WHY}`,
    ]);
  });

  // WHY is spoken until 1000 and committed at 1600. The new speech starts at atMs, so 1900 means a
  // pause of 900 ms and 3000 one of 2000.
  const asksAgain = (atMs: number, text = SALARY) =>
    interviewer()
      .asks(WHY)
      .at(atMs)
      .starts()
      .at(atMs + 900)
      .partial('b', text)
      .stops()
      .at(atMs + 1300)
      .final('b', text);

  test('in the same breath adds to the round, whose answer is made anew only once', () => {
    const talk = asksAgain(1900).at(4000).final('c', '我的意思是月薪');
    expect(talk.outcome().slice(1)).toEqual([
      `3200 update-question 1: ${WHY}${SALARY}`,
      `3200 regenerate 1: ${WHY}${SALARY}`,
      `4000 update-question 1: ${WHY}${SALARY}我的意思是月薪`,
    ]);
  });

  test('only to read the question out again leaves its answer alone', () => {
    const [more, asksMore] = ['你为什么离职，是因为薪资吗？', ['update-question', 'regenerate']];
    expect(asksAgain(1900, WHY).outcome()).toEqual([`1600 round 1 sentence: ${WHY}`]);
    for (const talk of [asksAgain(1900, more), asksAgain(1900, WHY).final('b', more)]) {
      expect(talk.outcome().slice(1)).toEqual(asksMore.map((type) => `3200 ${type} 1: ${more}`));
    }
    const twice = interviewer().final('a', WHY).at(300).final('b', WHY).at(9000).final('c', WHY);
    expect(twice.outcome()).toEqual([`900 round 1 sentence: ${WHY}`, '9600 duplicate: c']);
    const marked = interviewer().final('a', WHY).at(9000).final('b', `，${WHY}`);
    expect(marked.outcome().at(-1)).toBe('9600 duplicate: b');
    // The recogniser has corrected a word after the question was sent.
    const corrected = interviewer().asks(WHY).at(1700).final('a', '你为什么要离职？').starts();
    corrected
      .at(2600)
      .partial('b', '你为什么要')
      .stops()
      .at(3000)
      .final('b', '嗯，你为什么要离职？');
    expect(corrected.outcome().slice(1)).toEqual(['1700 update-question 1: 你为什么要离职？']);
  });

  test('only to let the user go on leaves the answer alone, also where the question has no mark', () => {
    const talk = interviewer().final('a', '你为什么离职').at(2500).answerBegins(1).at(4500);
    expect(talk.userAnswers().at(6000).final('b', '好的，请你继续。').outcome()).toEqual([
      '2500 round 1 fallback: 你为什么离职',
      expect.stringContaining('detect'),
    ]);
  });

  // The second text adds nothing when it only repeats the first with other marks or particles, or
  // repeats a part of it. It is kept where the match is just a piece of another term: 线程 is not
  // 线程池, and SQL is not NoSQL.
  test.each([
    ['你为什么离职，', '你为什么离职呢？', WHY],
    ['哪个。', '哪个？', '哪个？'],
    ['So why did you quit?', 'Why did you quit?', 'So why did you quit?'],
    ['能介绍1下闭包吗？', '能介绍一下闭包吗？', '能介绍1下闭包吗？'],
    ['什么是线程？', '什么是线程池？', '什么是线程？什么是线程池？'],
    ['你用过NoSQL吗？', 'SQL吗？', '你用过NoSQL吗？SQL吗？'],
    ['非公平锁是什么？', '公平锁是什么？', '非公平锁是什么？公平锁是什么？'],
    ['没有索引会怎么样？', '有索引会怎么样？', '没有索引会怎么样？有索引会怎么样？'],
    ['那你为什么不离职？', '离职？', '那你为什么不离职？'],
    ['你能不能接受加班？', '能接受加班？', '你能不能接受加班？'],
  ])('who says %s and then %s asks %s', (first, second, asked) => {
    const talk = interviewer().final('a', first).at(300).final('b', second);
    expect(talk.outcome()).toEqual([`900 round 1 sentence: ${asked}`]);
  });

  test('after a longer pause asks a question of its own; a mere 嗯 adds nothing', () => {
    expect(asksAgain(3000).outcome().slice(1)).toEqual([
      '4300 followed-up 1',
      `4300 round 2 early: ${SALARY}`,
    ]);
    expect(asksAgain(1900, '嗯').outcome()).toHaveLength(1);
  });

  // The round is sent at 600, so 5600 is exactly 5000 ms later, the last moment for a supplement.
  test.each([
    [5600, true],
    [5601, false],
  ])('a supplement at %i to a round of 600 is merged: %s', (atMs, isMerged) => {
    const talk = interviewer().final('a', WHY).at(atMs).final('b', '我的意思是你负责哪一块');
    expect(talk.outcome()[1]?.includes('update-question 1')).toBe(isMerged);
  });

  const asr = (beginMs: number, session = 'one') => {
    const span = { beginMs, endMs: beginMs + 1000 };
    return { asr: { session, ...span, capture: { sourceEpoch: 0, ...span } } };
  };

  // The first text was captured until 1000, so 1600 leaves a gap of 600 ms, the largest that
  // joins. Times from another session do not join at all. Each row also runs with the user's
  // answer in between, which keeps the questions apart.
  test.each([
    [asr(1600), true],
    [asr(1601), false],
    [asr(1200, 'another'), false],
  ])('without speech edges, times %j join two questions: %s, unless answered', (times, joins) => {
    const asked = () => interviewer().final('a', WHY, asr(0)).at(1500);
    const goesOn = [asked(), asked().userAnswers()].map((talk) => talk.final('b', SALARY, times));
    const isMerged = goesOn.map((talk) => talk.outcome()[1]?.includes('update-question 1'));
    expect(isMerged).toEqual([joins, false]);
  });

  // The words first appear at 200, while WHY is still held. The user is reported at 900: if that
  // speech began at 300, the words were already under way and may join; if at 100, they came after
  // it. The first capture ends at 1000, so 2200 leaves 1200 ms, the most that joins.
  test.each([
    [300, 2200, true],
    [300, 2201, false],
    [100, 1600, false],
  ])('words from 200 ms, cut into at %i and captured from %i, join: %s', (userAt, from, joins) => {
    const talk = interviewer().final('a', WHY, asr(0)).at(200).partial('b', '你期望');
    talk.at(900).userAnswers(userAt).at(1500).final('b', SALARY, asr(from));
    expect(talk.outcome()[1]?.includes('update-question 1')).toBe(joins);
  });
});
