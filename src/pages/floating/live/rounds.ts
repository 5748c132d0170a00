import { normalizeAnswerFailureReason } from '#shared/interview/answer-failure';
import type { QaRound } from '#shared/interview/qa-round';
import {
  parseQuestionState,
  parseQuestionUpdate,
  withAnswerChunk,
  withAnswerError,
  withAnswerSkipped,
  withManualRegenerate,
  withQuestionState,
  withQuestionUpdate,
} from '#shared/interview/round-folds';
import type { AnswerChunkEvent, AnswerSkippedEvent, QuestionEvent } from '#shared/questions/events';
import { canEditScreenshotQuestion } from '#shared/screenshot/edit';
import { t } from '#shared/text/i18n';
import { core, tryCore } from '../../frame/bridge';
import { mayAsk } from './ending';
import { type Live, together } from './live';
import { appendRound, changeRound, removeRound } from './round-list';
import { closeSelectionPopup } from './selection';
import { currentRound, findRound } from './state';
import { showToast } from './toast';

const FLASH_MS = 1200;

/** Questions and their streamed answers; each finished one is saved. */
export function followRounds(live: Live): () => void {
  return together(
    core().on('question:new', (event) => onQuestion(live, event)),
    core().on('question:text', (payload) => {
      const event = parseQuestionUpdate(payload);
      if (event)
        changeRound(live, event.roundNum, (round) => withQuestionUpdate(round, event.text));
    }),
    core().on('question:round-state', (payload) => {
      const event = parseQuestionState(payload);
      if (event) changeRound(live, event.roundNum, (round) => withQuestionState(round, event));
    }),
    core().on('answer:chunk', (event) => onChunk(live, event)),
    core().on('answer:error', ({ roundNum, message, reason }) =>
      changeRound(live, roundNum, (round) => {
        const next = withAnswerError(round, message);
        const failureReason = normalizeAnswerFailureReason(reason);
        return next.errored ? { ...next, failureReason } : next;
      }),
    ),
    core().on('answer:skipped', (event) => onSkipped(live, event)),
    core().on('shortcut:mark-question', () =>
      changeRound(live, lastRoundNum(live), (round) => ({ ...round, isMarked: !round.isMarked })),
    ),
    live.store.subscribe(({ interviewId, rounds }, before) => {
      const hasChanged = rounds !== before.rounds || interviewId !== before.interviewId;
      if (interviewId && hasChanged) live.saves.sync(interviewId, rounds);
    }),
  );
}

/** Gives whether it was asked. The core announces the round like any other. */
export function askText(live: Live, text: string): boolean {
  if (!text.trim() || !mayAsk(live)) return false;
  void tryCore('interview:ask', text.trim());
  return true;
}

/** Shows a round; the last one is followed from then on. */
export function showRound(live: Live, roundNum: number): void {
  if (!findRound(live.get().rounds, roundNum)) return;
  live.set({ pinnedRound: roundNum === lastRoundNum(live) ? undefined : roundNum });
}

/** As `showRound`, but on the last round it switches between following and staying. */
export function activateRound(live: Live, roundNum: number): void {
  if (live.get().pinnedRound === undefined) live.set({ pinnedRound: roundNum });
  else showRound(live, roundNum);
}

export function regenerateCurrent(live: Live): void {
  const round = currentRound(live.get());
  if (!round || round.isAnswering) return;
  if (isKnowledgeScreenshot(round)) showToast(live, t('floating.window.useRetryEntry'));
  else if (round.question.trim()) regenerate(live, round);
}

export function startEditQuestion(live: Live, round: QaRound): void {
  if (round.isAnswering || !isEditable(round)) return;
  // The double click that begins an edit has selected a word, too.
  closeSelectionPopup(live);
  live.set({ editingRound: round.roundNum });
}

/** Without a text, or with the old one, the edit is dropped. */
export function endEditQuestion(live: Live, written = ''): void {
  const { rounds, editingRound } = live.get();
  const round = editingRound === undefined ? undefined : findRound(rounds, editingRound);
  const text = written.trim();
  live.set({ editingRound: undefined });
  if (round && isEditable(round) && text && text !== round.question) regenerate(live, round, text);
}

export function isKnowledgeScreenshot({ knowledgeManaged, sourceType }: QaRound): boolean {
  return Boolean(knowledgeManaged) && sourceType === 'screenshot';
}

function isEditable(round: QaRound): boolean {
  return round.sourceType !== 'screenshot' || canEditScreenshotQuestion(round);
}

function regenerate(live: Live, { roundNum, question }: QaRound, edited?: string): void {
  if (!mayAsk(live)) return;
  changeRound(live, roundNum, (round) => withManualRegenerate(round, edited));
  live.set({ cards: live.get().cards.filter((card) => card.roundNum !== roundNum) });
  void tryCore('interview:regenerate', { roundNum, questionText: edited ?? question });
}

function onQuestion(live: Live, event: QuestionEvent): void {
  const { roundNum, text: question, sourceType = 'voice' } = event;
  const uncertain = sourceType === 'voice' ? event.uncertain : undefined;
  const unanswered = { answer: '', isAnswering: true, isMarked: false, saved: false };
  live.set({ skipNotice: undefined });
  appendRound(live, { roundNum, question, sourceType, uncertain, ...unanswered });
}

function onChunk(live: Live, { roundNum, chunk, isEnd, latencyMs }: AnswerChunkEvent): void {
  if (chunk && live.get().skipNotice) live.set({ skipNotice: undefined });
  changeRound(live, roundNum ?? lastRoundNum(live), (round) => {
    const next = withAnswerChunk(round, chunk, isEnd);
    if (!isEnd || latencyMs === undefined) return next;
    return { ...next, aiLatencyMs: next.aiLatencyMs ?? Math.round(latencyMs) };
  });
}

function onSkipped(live: Live, { roundNum, kind, message }: AnswerSkippedEvent): void {
  const { rounds } = live.get();
  const round = findRound(rounds, roundNum);
  if (!round) return;
  const restored = withAnswerSkipped(round);
  if (restored) {
    changeRound(live, roundNum, () => restored);
    return;
  }
  removeRound(live, roundNum);
  live.set({ skipNotice: { kind, message: message.trim() || t(`floating.answerSkip.${kind}`) } });

  const previous = rounds[rounds.indexOf(round) - 1];
  if (kind !== 'duplicate' || !previous) return;
  showRound(live, previous.roundNum);
  live.set({ flashRound: previous.roundNum });
  live.timers.flash.set(FLASH_MS, () => live.set({ flashRound: undefined }));
}

function lastRoundNum(live: Live): number | undefined {
  return live.get().rounds.at(-1)?.roundNum;
}
