import type { DimensionScore, PracticeReport, TurnReview } from '#shared/practice/records';
import { ALL_GAPS, GAPS, type Gap, gapsIn } from './gaps';
import { type AskedTurn, type Interviewer, wordsIn } from './interviewer';

const NOT_ASSESSED: DimensionScore = { score: null, evidence: [], note: '' };

/** An answer of this length has room for everything. */
const FULL_LENGTH = 80;

/** A short answer that ends so says nothing: "嗯……这个我不太会", "Sorry, I don't know." */
const NO_ANSWER =
  /^.{0,15}(?:[不没]有?太?(?:知道|清楚|会|想过|做过|遇到过|接触过|经验)|没有|忘了|记不清|答不上来|想不起来|don['’]t know|no idea|not sure)[了吧呢。！.]*$/i;

/** What was said to one main question and its follow-ups. */
interface Judged {
  readonly main: AskedTurn;
  readonly text: string;
  readonly gaps: Gap[];
  readonly score: number;
}

/** Reviews a practice by what its answers really hold. */
export function review(interviewer: Interviewer, usesKnowledge: boolean): PracticeReport {
  const judged = interviewer.asked
    .filter(({ parentTurnId, closed }) => !parentTurnId && closed?.answer)
    .map((main) => judge(main, wordsIn(interviewer.thread(main.turn.mainIndex))));
  const [weakest] = [...judged].sort((one, other) => one.score - other.score);
  if (!weakest)
    return { overallScore: 0, dimensions: {}, turns: [], fallbackNotes: ['NO_ANSWERS'] };

  const [topGap] = weakest.gaps;
  const isCommon = (gap: Gap): boolean => shareWith(gap, judged) > 0.5;
  const materials = usesKnowledge ? (interviewer.project?.achievement ?? null) : null;
  return {
    overallScore: mean(judged.map(({ score }) => score)),
    dimensions: {
      contentAccuracy: dimension(judged, 'DATA', 'VALIDATION'),
      structure: dimension(judged, 'METHOD', 'OWNERSHIP'),
      projectDepth: dimension(judged, 'TRADEOFF', 'VALIDATION'),
      roleFit: interviewer.setup.jdContent ? dimension(judged, 'OWNERSHIP', 'DATA') : NOT_ASSESSED,
      delivery: delivery(interviewer.asked),
    },
    turns: [
      ...judged.map((one) => mainReview(one, materials)),
      ...interviewer.asked.filter(({ parentTurnId }) => parentTurnId).map(followUpReview),
    ],
    ...(topGap && {
      topImprovement: {
        title: GAPS[topGap].fix,
        detail: `你说${quote(weakest.text)}，但${GAPS[topGap].lacks}。可以接一句：${GAPS[topGap].bridge}`,
        turnId: weakest.main.turn.id,
      },
    }),
    strengths: ALL_GAPS.filter(isCommon).map((gap) => `多数回答${GAPS[gap].has}`),
    secondary: ALL_GAPS.filter(
      (gap) => gap !== topGap && !isCommon(gap) && isMissing(gap, judged),
    ).map((gap) => GAPS[gap].fix),
    nextGoal: { text: '把一个项目从头到尾讲透', practiceType: 'PROJECT_DEEP_DIVE' },
    fallbackNotes: interviewer.project ? [] : ['OUTLINE_TEMPLATE'],
  };
}

function judge(main: AskedTurn, text: string): Judged {
  // Nobody expects a method or a trade-off in an introduction.
  const counts = (gap: Gap): boolean =>
    main.name !== 'intro' || gap === 'DATA' || gap === 'OWNERSHIP';
  const gaps = gapsIn(text).filter(counts);
  const score = Math.round(70 - 11 * gaps.length + 22 * Math.min(1, text.length / FULL_LENGTH));
  return { main, text, gaps, score };
}

function mainReview({ main, text, gaps, score }: Judged, materials: string | null): TurnReview {
  const good = ALL_GAPS.filter((gap) => GAPS[gap].sign.test(text)).map((gap) => GAPS[gap].has);
  const missing = gaps.slice(0, 2).map((gap) => GAPS[gap]);
  const said = worthRepeating(text);
  const verdicts = [good.join('，'), missing.map(({ lacks }) => lacks).join('；')];
  return {
    turnId: main.turn.id,
    score,
    comment: `${verdicts.filter(Boolean).join('。')}。`,
    betterAnswer:
      said && missing.length > 0 ? said + missing.map(({ bridge }) => bridge).join('') : '',
    fromYourMaterials: main.turn.sourceLabel ? materials : null,
    gapTypes: gaps,
  };
}

function followUpReview({ turn, name }: AskedTurn): TurnReview {
  const nothingOfItsOwn = { score: null, comment: '', betterAnswer: '', fromYourMaterials: null };
  return { turnId: turn.id, ...nothingOfItsOwn, gapTypes: name in GAPS ? [name] : [] };
}

function dimension(judged: readonly Judged[], first: Gap, second: Gap): DimensionScore {
  const sentences = judged.flatMap(({ text }) => sentencesOf(text));
  const says = (gap: Gap): string => {
    const { has, lacks } = GAPS[gap];
    if (shareWith(gap, judged) === 0) return lacks;
    return isMissing(gap, judged) ? `有的回答${lacks}` : has;
  };
  return {
    score: Math.round(35 + 35 * shareWith(first, judged) + 20 * shareWith(second, judged)),
    evidence: sentences
      .filter((one) => GAPS[first].sign.test(one) || GAPS[second].sign.test(one))
      .slice(0, 2),
    note: `${says(first)}；${says(second)}`,
  };
}

function delivery(asked: readonly AskedTurn[]): DimensionScore {
  const stats = asked.flatMap(({ closed }) => closed?.answer?.speechStats ?? []);
  if (stats.length === 0) return NOT_ASSESSED;
  const pauses = stats.reduce((sum, { longPauses }) => sum + longPauses, 0);
  const fillers = stats.reduce((sum, { fillerCount }) => sum + fillerCount, 0);
  const pace = mean(stats.map(({ charsPerMinute }) => charsPerMinute));
  return {
    score: Math.max(30, 88 - 5 * pauses - 2 * fillers),
    evidence: [],
    note: `每分钟约 ${pace} 字，长停顿 ${pauses} 次，口头禅 ${fillers} 处`,
  };
}

/** The answers that say something, in whole sentences: speech often comes without a full stop. */
function worthRepeating(text: string): string {
  return text
    .split('\n')
    .map((answer) => answer.trim())
    .filter((answer) => answer && !NO_ANSWER.test(answer))
    .map((answer) => {
      const stop = /\p{Script=Han}/u.test(answer) ? '。' : '. ';
      return /[！？：…!?:]$/.test(answer) ? answer : answer.replace(/[。.，,；]?$/, stop);
    })
    .join('');
}

/** Whether an answer lacks what it should have. */
function isMissing(gap: Gap, judged: readonly Judged[]): boolean {
  return judged.some(({ gaps }) => gaps.includes(gap));
}

/** The share of the answers that don't have this gap. */
function shareWith(gap: Gap, judged: readonly Judged[]): number {
  return judged.filter(({ text }) => GAPS[gap].sign.test(text)).length / judged.length;
}

const sentencesOf = (text: string): string[] => text.split(/[。！？\n]/).filter(Boolean);
const quote = (text: string): string => `「${sentencesOf(text)[0]?.slice(0, 40) ?? text}」`;

function mean(values: readonly number[]): number {
  return Math.round(values.reduce((sum, value) => sum + value, 0) / values.length);
}
