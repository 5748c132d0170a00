/*
 * Turns the questions of a practice into a report of scores, praise and advice. `judge` weighs
 * what was said to a main question together with its follow-ups, and the overall score, most
 * dimensions and the top improvement are drawn from its results. Follow-ups get an entry without a
 * score, and `delivery` goes by speech figures instead of gaps. Two lists matter throughout:
 * `judged` holds main questions closed with an answer, even an empty one, and `answered` those of
 * them with text.
 */
import type { DimensionScore, PracticeReport, TurnReview } from '#shared/practice/records';
import { ALL_GAPS, GAPS, type Gap, vagueness, weigh } from './gaps';
import { type AskedTurn, answersIn, type Interviewer } from './interviewer';
import { kindOf } from './questions';

/**
 * A null score says that nothing could be measured, which is different from a low score.
 */
const NOT_ASSESSED: DimensionScore = { score: null, evidence: [], note: '' };

const NOTHING_TO_SAY = {
  score: null,
  comment: '',
  betterAnswer: '',
  fromYourMaterials: null,
  gapTypes: [],
};

/** An answer of this length has room for everything. */
const FULL_LENGTH = 80;

/** No answer gets less, so that giving none never pays. */
const NO_ANSWER_SCORE = 25;

/** What was said to one main question and its follow-ups. */
interface Judged {
  readonly main: AskedTurn;
  /**
   * Empty when the question was closed without words, which is how `review` and `dimension` tell
   * it from an answered one.
   */
  readonly text: string;
  readonly has: Gap[];
  readonly lacks: Gap[];
  readonly score: number;
}

/** Reviews a practice by what its answers really hold. */
export function review(interviewer: Interviewer, usesKnowledge: boolean): PracticeReport {
  // Follow-ups are left out here because `judge` takes them in with their main question. One that
  // is still open, or was closed without an answer object, doesn't count at all.
  const judged = interviewer.asked
    .filter(({ parentTurnId, closed }) => !parentTurnId && closed?.answer)
    .map((main) => judge(main, interviewer));
  // Must come before the means below: `mean` of an empty list divides by zero and gives NaN.
  if (judged.length === 0)
    return { overallScore: 0, dimensions: {}, turns: [], fallbackNotes: ['NO_ANSWERS'] };

  const answered = judged.filter(({ text }) => text);
  // The order of `ALL_GAPS` decides: the first gap that some answer with text lacks becomes the
  // main advice.
  const topGap = ALL_GAPS.find((gap) => isMissing(gap, answered));
  // The lowest score among the answers that lack the top gap; on a tie the earlier question wins,
  // since the sort is stable. Without a top gap the filter leaves nothing, and the report has no
  // `topImprovement`.
  const [weakest] = answered
    .filter(({ lacks }) => topGap && lacks.includes(topGap))
    .sort((one, other) => one.score - other.score);
  // Must be more than half: held by one question of two is 0.5 and no strength yet. A gap nobody
  // was concerned with counts as 0.
  const isCommon = (gap: Gap): boolean => (shareWith(gap, judged) ?? 0) > 0.5;
  const others = ALL_GAPS.filter((gap) => gap !== topGap);
  const materials = usesKnowledge ? (interviewer.project?.achievement ?? null) : null;
  return {
    overallScore: mean(judged.map(({ score }) => score)),
    dimensions: {
      contentAccuracy: dimension(judged, ['DATA', 'VALIDATION', 'clarify']),
      structure: dimension(judged, ['METHOD', 'OWNERSHIP', 'clarify', 'intro']),
      projectDepth: dimension(judged, ['TRADEOFF', 'VALIDATION']),
      roleFit: interviewer.setup.jdContent
        ? dimension(judged, ['OWNERSHIP', 'DATA', 'intro'])
        : NOT_ASSESSED,
      delivery: answered.length > 0 ? delivery(interviewer.asked) : NOT_ASSESSED,
    },
    turns: [
      ...judged.map((one) => (one.text ? mainReview(one, materials) : unanswered(one.main))),
      ...interviewer.asked.filter(({ parentTurnId }) => parentTurnId).map(followUpReview),
    ],
    ...(weakest &&
      topGap && {
        topImprovement: {
          title: GAPS[topGap].fix,
          detail: `你说${quote(weakest.text)}，但${GAPS[topGap].lacks}。可以接一句：${GAPS[topGap].bridge}`,
          turnId: weakest.main.turn.id,
        },
      }),
    strengths: others.filter(isCommon).map((gap) => GAPS[gap].has),
    secondary: [
      ...(answered.length < judged.length ? ['答不上来的题，也说说想法'] : []),
      ...others
        .filter((gap) => !isCommon(gap) && isMissing(gap, answered))
        .map((gap) => GAPS[gap].fix),
    ],
    nextGoal: { text: '把一个项目从头到尾讲透', practiceType: 'PROJECT_DEEP_DIVE' },
    fallbackNotes: interviewer.project ? [] : ['OUTLINE_TEMPLATE'],
  };
}

/** A question without an answer lacks all that one could have. */
function judge(main: AskedTurn, interviewer: Interviewer): Judged {
  const said = answersIn(interviewer.thread(main.turn.mainIndex));
  const text = said.map((one) => one.text).join('\n');
  const { has, lacks } = weigh(main.name, said, interviewer.setup.interviewerStyle);
  const vague = vagueness(text);
  // Who is vague has said too little, which costs points only once.
  const others = lacks.filter((gap) => vague === 0 || gap !== 'clarify');
  // With nothing vague, 40 characters and two gaps give 65 - 32 + 13.5 = 46.5, rounded to 47. From
  // 80 characters on, length adds its full 27, so an answer without gaps or vagueness reaches 92.
  const points = 65 - 16 * others.length - 40 * vague + 27 * Math.min(1, text.length / FULL_LENGTH);
  return {
    main,
    text,
    has,
    lacks: vague > 0 ? [...others, 'clarify'] : others,
    score: Math.max(NO_ANSWER_SCORE, Math.round(points)),
  };
}

function mainReview(
  { main, text, has, lacks, score }: Judged,
  materials: string | null,
): TurnReview {
  // Two gaps at most are told. `judge` puts 'clarify' last for a vague answer, so it shows up here
  // only when fewer than two others are lacking.
  const missing = lacks.slice(0, 2).map((gap) => GAPS[gap]);
  // When neither list names a gap, the praise for 'clarify' stands in, so that the comment isn't
  // empty. When there are only gaps, `good` stays empty and its blank verdict is filtered out
  // below.
  const good = has.length + lacks.length > 0 ? has : (['clarify'] as const);
  const verdicts = [
    good.map((gap) => GAPS[gap].has).join('，'),
    missing.map((gap) => gap.lacks).join('；'),
  ];
  return {
    turnId: main.turn.id,
    score,
    comment: verdicts
      .filter(Boolean)
      .map((verdict) => `${verdict}。`)
      .join(''),
    betterAnswer:
      missing.length > 0 ? inSentences(text) + missing.map(({ bridge }) => bridge).join('') : '',
    fromYourMaterials: main.turn.sourceLabel ? materials : null,
    gapTypes: lacks.filter((gap) => kindOf(gap) === 'FOLLOW_UP'),
  };
}

function unanswered({ turn }: AskedTurn): TurnReview {
  return { ...NOTHING_TO_SAY, turnId: turn.id, comment: '这题没有答上来。' };
}

/**
 * No score, because what was said here already counts in the score of the main question. The name
 * is a gap only for the kind 'FOLLOW_UP', so other kinds list none.
 */
function followUpReview({ turn, name }: AskedTurn): TurnReview {
  return { ...NOTHING_TO_SAY, turnId: turn.id, gapTypes: turn.kind === 'FOLLOW_UP' ? [name] : [] };
}

/**
 * Not assessed where no answer was to tell any of it. A question without an answer lowers the score,
 * but what is said of the others doesn't go by it.
 */
function dimension(judged: readonly Judged[], gaps: readonly Gap[]): DimensionScore {
  const answered = judged.filter(({ text }) => text);
  const concerns = gaps.flatMap((gap) => {
    // Taken over questions with text, so that the note speaks of what was said. An undefined share
    // drops the gap from the note.
    const share = shareWith(gap, answered);
    return share === undefined ? [] : { share, ...GAPS[gap] };
  });
  if (concerns.length === 0) return NOT_ASSESSED;
  const sentences = answered
    .filter(({ has, lacks }) => gaps.some((gap) => [...has, ...lacks].includes(gap)))
    .flatMap(({ text }) => sentencesOf(text));
  // Sentences that show a sign of one of the gaps are the better evidence; without such a
  // sentence, the first two of all are quoted.
  const telling = sentences.filter((one) => concerns.some(({ sign }) => sign.test(one)));
  // The lowest share comes first, and the note keeps two entries, so what is lacking is told
  // before what is good.
  const says = concerns
    .sort((one, other) => one.share - other.share)
    .map(({ share, has, lacks }) => {
      if (share === 1) return has;
      return share === 0 ? lacks : `有的回答${lacks}`;
    });
  // Put in front after the sorting, so that it is sure to be among the two entries kept.
  if (answered.length < judged.length) says.unshift('有的题没有答上来');
  // Unlike above, the shares are taken over all judged questions here. With shares of 0.5 and 1
  // and three of four questions answered, the mean of 20.6 and 41.3 rounds to 31, and the score is
  // 66. It lies between 35 and 90.
  const shares = gaps.flatMap((gap) => shareWith(gap, judged) ?? []);
  return {
    score: 35 + mean(shares.map((share) => (55 * share * answered.length) / judged.length)),
    evidence: (telling.length > 0 ? telling : sentences).slice(0, 2),
    note: says.slice(0, 2).join('；'),
  };
}

/**
 * Takes the speech figures of main questions and follow-ups alike. Two long pauses and five
 * fillers give 88 - 10 - 10 = 68, and it doesn't fall below 30.
 */
function delivery(asked: readonly AskedTurn[]): DimensionScore {
  const stats = asked.flatMap(({ closed }) => closed?.answer?.speechStats ?? []);
  if (stats.length === 0) return NOT_ASSESSED;
  const pauses = stats.reduce((sum, { longPauses }) => sum + longPauses, 0);
  const fillers = stats.reduce((sum, { fillerCount }) => sum + fillerCount, 0);
  // A mean of the rates, in which a short answer weighs as much as a long one.
  const pace = mean(stats.map(({ charsPerMinute }) => charsPerMinute));
  return {
    score: Math.max(30, 88 - 5 * pauses - 2 * fillers),
    evidence: [],
    note: `每分钟约 ${pace} 字，长停顿 ${pauses} 次，口头禅 ${fillers} 处`,
  };
}

/** Speech often comes without a full stop. */
function inSentences(text: string): string {
  return text
    .split('\n')
    .map((answer) => answer.trim())
    .filter(Boolean)
    .map((answer) => {
      const stop = /\p{Script=Han}/u.test(answer) ? '。' : '. ';
      // A closing comma, semicolon or full stop is replaced, so "先看监控，" becomes "先看监控。", while
      // marks such as "？" stay. The bridges are added right behind, hence the need for an end.
      return /[！？：…!?:]$/.test(answer) ? answer : answer.replace(/[。.，,；]?$/, stop);
    })
    .join('');
}

/** Whether an answer lacks what it should have. */
function isMissing(gap: Gap, judged: readonly Judged[]): boolean {
  return judged.some(({ lacks }) => lacks.includes(gap));
}

/** Of the answers that have it or lack it, the share that have it. */
function shareWith(gap: Gap, judged: readonly Judged[]): number | undefined {
  const having = judged.filter(({ has }) => has.includes(gap)).length;
  const concerned = having + judged.filter(({ lacks }) => lacks.includes(gap)).length;
  // Undefined keeps "nobody was concerned" apart from 0, which means that all concerned lack it.
  return concerned > 0 ? having / concerned : undefined;
}

/**
 * A Latin full stop doesn't split, so a number such as "2.5" stays whole.
 */
const sentencesOf = (text: string): string[] => text.split(/[。！？\n]/).filter(Boolean);
/**
 * Quotes the first sentence, cut to 40 characters and "…" if it is longer.
 */
const quote = (text: string): string =>
  `「${(sentencesOf(text)[0] ?? text).replace(/^(.{40}).+/, '$1…')}」`;

/**
 * Rounds to a whole number. The list must not be empty.
 */
function mean(values: readonly number[]): number {
  return Math.round(values.reduce((sum, value) => sum + value, 0) / values.length);
}
