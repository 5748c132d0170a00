/*
 * Turns a practice report and the turns of its session into plain values ready to be shown.
 * `buildReportView` puts the view together: dimensions come from a fixed table, cards from the
 * turns, with each turn's review joined on by turn id. Follow-ups are traced through their parents
 * to a main question, so the cards form one level however deep the questioning went. `weakSpot`
 * works on the finished view and relies on null to mark a missing score. Nothing here changes the
 * report or the turns it is given.
 */
import { readScore } from '#shared/interview/score';
import { texts, text as written } from '#shared/resumes/fields';
import { type TextKey, t } from '#shared/text/i18n';
import {
  type DimensionKey,
  PRACTICE_TYPES,
  type PracticeReport,
  type PracticeReportReply,
  type PracticeReportTurn,
  type PracticeType,
} from './records';

/** A question scored below this is worth another try. */
const WEAK_TURN_SCORE = 75;
/**
 * The cut comes after sorting by score, so these are the lowest ones and not the first ones found.
 */
const MAX_WEAK_TURNS = 2;

/** In the order of the report, each with the kind of practice that trains it, if one does. */
const DIMENSIONS: readonly (readonly [DimensionKey, TextKey, PracticeType?])[] = [
  ['contentAccuracy', 'practice.dimension.accuracy', 'COMPREHENSIVE'],
  ['structure', 'practice.dimension.structure'],
  ['projectDepth', 'practice.dimension.depth', 'PROJECT_DEEP_DIVE'],
  ['roleFit', 'practice.dimension.fit', 'COMPREHENSIVE'],
  ['delivery', 'practice.dimension.fluency'],
];

/**
 * Keyed by `unknown` so that a code from the report can be looked up unchecked. One that isn't
 * listed gives a null label.
 */
const GAP_LABELS = new Map<unknown, TextKey>([
  ['METHOD', 'practice.gap.method'],
  ['DATA', 'practice.gap.data'],
  ['OWNERSHIP', 'practice.gap.role'],
  ['TRADEOFF', 'practice.gap.tradeoff'],
  ['VALIDATION', 'practice.gap.verify'],
  ['STAR', 'practice.gap.star'],
  ['OFF_TOPIC', 'practice.gap.offTopic'],
]);

/**
 * A code that isn't listed adds no note. `NO_ANSWERS` is such a code: `isNoAnswerReport` looks for
 * it instead.
 */
const FALLBACK_NOTES = new Map<unknown, TextKey>([
  ['OUTLINE_TEMPLATE', 'practice.report.noteGeneric'],
  ['FOLLOW_UP_FALLBACK', 'practice.report.noteNoFollow'],
  ['REPORT_PARTIAL', 'practice.report.noteNoComment'],
]);

export interface ReportDimension {
  key: DimensionKey;
  label: string;
  score: number | null;
  /**
   * The score as a string, or a label saying that it wasn't evaluated when `score` is null.
   */
  text: string;
  evidence: string[];
  note: string;
}

export interface ReportFollowUp {
  id: string;
  question: string;
  answer: string | null;
  gapLabel: string | null;
}

/** A main question with its follow-ups. */
export interface ReportViewCard {
  id: string;
  mainIndex: number;
  question: string;
  answer: string | null;
  score: number | null;
  comment: string;
  betterAnswer: string;
  fromYourMaterials: string;
  followUps: ReportFollowUp[];
}

export interface ReportView {
  /** NaN where the report has no figure for it. */
  overall: number;
  dimensions: ReportDimension[];
  /**
   * `mainIndex` is that of the main question even if the report points to a follow-up, and null if
   * its turn isn't among the turns.
   */
  topImprovement: { title: string; detail: string; mainIndex: number | null } | null;
  strengths: string[];
  secondary: string[];
  cards: ReportViewCard[];
  nextGoal: { practiceType: PracticeType; text: string } | null;
  /**
   * Set as soon as one dimension has no score.
   */
  notAssessedNote: string | null;
  notes: string[];
}

export interface WeakSpot {
  dimension: DimensionKey;
  label: string;
  note: string;
  turns: { mainIndex: number; question: string; score: number }[];
  practiceType: PracticeType | undefined;
}

/** Fails without a report, and for one that lacks its reviews or its dimensions. */
export function buildReportView({ report, turns }: PracticeReportReply): ReportView {
  if (!report) throw new Error('PRACTICE_REPORT_NOT_READY');
  const dimensions = dimensionsOf(report);
  const { text } = report.nextGoal ?? {};
  // Finding the type in the known list both checks and narrows it. A type outside the list leaves
  // the whole goal null, even if its text is fine.
  const practiceType = PRACTICE_TYPES.find((type) => type === report.nextGoal?.practiceType);
  const lacksScore = dimensions.some(({ score }) => score === null);
  return {
    overall: readScore(report.overallScore) ?? Number.NaN,
    dimensions,
    topImprovement: topImprovementOf(report, turns),
    strengths: texts(report.strengths),
    secondary: texts(report.secondary),
    cards: cardsOf(report, turns),
    nextGoal: practiceType && typeof text === 'string' ? { practiceType, text } : null,
    notAssessedNote: lacksScore ? t('practice.report.notEvaluatedNote') : null,
    notes: texts(report.fallbackNotes).flatMap((code) => textOf(FALLBACK_NOTES, code) ?? []),
  };
}

export function isNoAnswerReport(report: PracticeReport | undefined): boolean {
  return texts(report?.fallbackNotes).includes('NO_ANSWERS');
}

/** The first card where none has a score. */
export function lowestScoredCard(cards: readonly ReportViewCard[]): ReportViewCard | undefined {
  return byScore(cards)[0] ?? cards[0];
}

export function weakSpot({ cards, dimensions }: ReportView): WeakSpot | null {
  // Sorting by question first settles ties, since sorting by score is stable: cards 1, 2 and 3
  // with 70, 60 and 70 give 2 and then 1. The copy keeps the view's own cards in their order.
  const turns = byScore([...cards].sort((one, other) => one.mainIndex - other.mainIndex))
    .filter(({ score }) => score < WEAK_TURN_SCORE)
    .slice(0, MAX_WEAK_TURNS)
    .map(({ mainIndex, question, score }) => ({ mainIndex, question, score }));
  const [weakest] = byScore(dimensions);
  // A low dimension alone isn't enough: without a question below 75 there is no weak spot.
  if (turns.length === 0 || !weakest) return null;
  const { key, label, note } = weakest;
  // Undefined for `structure` and `delivery`, which have no practice type in the table.
  const practiceType = DIMENSIONS.find(([dimension]) => dimension === key)?.[2];
  return { dimension: key, label, note, turns, practiceType };
}

function dimensionsOf(report: PracticeReport): ReportDimension[] {
  return DIMENSIONS.map(([key, label]) => {
    // A dimension absent from the report still gets its row, as one without a score.
    const { score: given = null, evidence, note } = report.dimensions[key] ?? {};
    const score = readScore(given);
    const text = score === null ? t('practice.report.notEvaluatedLabel') : String(score);
    return { key, label: t(label), score, text, evidence: texts(evidence), note: written(note) };
  });
}

function cardsOf(report: PracticeReport, turns: readonly PracticeReportTurn[]): ReportViewCard[] {
  // If two reviews name the same turn, the later one counts.
  const reviews = new Map(report.turns.map((review) => [review.turnId, review]));
  const inOrder = [...turns].sort((one, other) => one.seq - other.seq);
  // A follow-up to a follow-up is listed under the main question too: if 3 belongs to 2 and 2 to
  // 1, both stand under 1, ordered by `seq`.
  const followUpsOf = (main: PracticeReportTurn): ReportFollowUp[] =>
    inOrder
      .filter((turn) => turn !== main && rootOf(turn, turns) === main)
      .map(({ id, question, answerText }) => {
        // Only the first gap is named. A turn without a review, or with no gaps, has no label.
        const gapLabel = textOf(GAP_LABELS, reviews.get(id)?.gapTypes[0]);
        return { id, question, answer: answerText ?? null, gapLabel };
      });

  // A turn whose parent isn't in the list counts as a main question, so it gets a card of its own.
  return inOrder
    .filter((turn) => !parentOf(turn, turns))
    .map((main) => {
      const { id, mainIndex, question, answerText } = main;
      const review = reviews.get(id);
      return {
        id,
        mainIndex,
        question,
        answer: answerText ?? null,
        score: readScore(review?.score),
        comment: written(review?.comment),
        betterAnswer: written(review?.betterAnswer),
        fromYourMaterials: written(review?.fromYourMaterials),
        followUps: followUpsOf(main),
      };
    });
}

function topImprovementOf(report: PracticeReport, turns: readonly PracticeReportTurn[]) {
  const { title, detail, turnId } = report.topImprovement ?? {};
  if (typeof title !== 'string' || typeof detail !== 'string') return null;
  const turn = turns.find(({ id }) => id === turnId);
  return {
    title: written(title),
    detail: written(detail),
    mainIndex: turn ? rootOf(turn, turns).mainIndex : null,
  };
}

function parentOf(turn: PracticeReportTurn, turns: readonly PracticeReportTurn[]) {
  return turns.find(({ id }) => id === turn.parentTurnId);
}

/** Turns that name each other as parents lead to one of themselves, which has no card. */
function rootOf(turn: PracticeReportTurn, turns: readonly PracticeReportTurn[]) {
  const passed = new Set<PracticeReportTurn>();
  let root = turn;
  while (!passed.has(root)) {
    passed.add(root);
    // At the top the turn stands in for its missing parent, is found in `passed` on the next check
    // and ends the loop. The same check stops a circle of parents.
    root = parentOf(root, turns) ?? root;
  }
  return root;
}

/** Those that have a score, the lowest first; equal ones keep their order. */
function byScore<Item extends { score: number | null }>(items: readonly Item[]) {
  // The filter gives a new array, so the sort leaves the caller's items alone.
  return items
    .filter((item): item is Item & { score: number } => item.score !== null)
    .sort((one, other) => one.score - other.score);
}

function textOf(texts: ReadonlyMap<unknown, TextKey>, code: unknown): string | null {
  const key = texts.get(code);
  return key ? t(key) : null;
}
