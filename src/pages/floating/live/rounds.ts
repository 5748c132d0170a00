import { normalizeAnswerFailureReason } from '#shared/interview/answer-failure';
import type { QaRound } from '#shared/interview/qa-round';
import {
  parseQuestionState,
  parseQuestionUpdate,
  type RoundState,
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
import { dropOutdatedCards, outdateCards } from './expansions';
import { type Live, together } from './live';
import { appendRound, changeRound, giveNumber, removeRound } from './round-list';
import { closeSelectionPopup } from './selection';
import { isBeingAnswered } from './stalls';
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
      if (event) onQuestionState(live, event);
    }),
    core().on('answer:chunk', (event) => onChunk(live, event)),
    core().on('answer:error', ({ roundNum, message, reason }) =>
      changeRound(live, roundNum, (round) =>
        withAnswerError(round, message, normalizeAnswerFailureReason(reason)),
      ),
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
  if (!round || isBeingAnswered(live.get(), round)) return;
  if (isKnowledgeScreenshot(round)) {
    showToast(live, t('floating.window.useRetryEntry'));
    return;
  }
  // A correction that is still being written counts.
  const { questionEdit } = live.get();
  const draft = questionEdit?.roundNum === round.roundNum ? questionEdit.draft.trim() : '';
  if (draft || round.question.trim()) regenerate(live, round, draft);
}

/** An edit of another question is asked first. */
export function startEditQuestion(live: Live, round: QaRound): void {
  if (isBeingAnswered(live.get(), round) || !isEditable(round)) return;
  endEditQuestion(live, live.get().questionEdit?.draft);
  if (live.get().questionEdit) return;
  // The popup is about selected words, and the field takes the selection from them.
  closeSelectionPopup(live);
  live.set({ questionEdit: { roundNum: round.roundNum, draft: round.question } });
}

export function draftQuestion(live: Live, draft: string): void {
  const { questionEdit } = live.get();
  if (questionEdit) live.set({ questionEdit: { ...questionEdit, draft } });
}

/** Without a text, or with the old one, the edit is dropped. One that can't be asked stays open. */
export function endEditQuestion(live: Live, written = ''): void {
  const { rounds, questionEdit } = live.get();
  const round = questionEdit && findRound(rounds, questionEdit.roundNum);
  const text = written.trim();
  if (round && isEditable(round) && text && text !== round.question) regenerate(live, round, text);
  else live.set({ questionEdit: undefined });
}

export function isKnowledgeScreenshot({ knowledgeManaged, sourceType }: QaRound): boolean {
  return Boolean(knowledgeManaged) && sourceType === 'screenshot';
}

function isEditable(round: QaRound): boolean {
  return round.sourceType !== 'screenshot' || canEditScreenshotQuestion(round);
}

function regenerate(live: Live, round: QaRound, written?: string): void {
  if (!mayAsk(live)) return;
  const { roundNum, question } = round;
  const edited = written && written !== question ? written : undefined;
  const questionText = edited ?? question;
  changeRound(live, roundNum, (before) => withManualRegenerate(before, edited));
  outdateCards(live, roundNum);
  if (live.get().questionEdit?.roundNum === roundNum) live.set({ questionEdit: undefined });
  // The server has stored a screenshot as it was recognised, and takes nothing else under its number.
  const isStored = roundNum < 0 && round.qaId && !edited;
  // Nothing more of its analysis is wanted: from now on it is a typed question.
  if (round.sourceType === 'screenshot' && !isStored)
    changeRound(live, roundNum, (before) => ({ ...before, sourceType: 'manual' }));
  if (roundNum > 0 || isStored) void tryCore('interview:regenerate', { roundNum, questionText });
  else void tryCore('interview:ask', questionText);
}

function onQuestion(live: Live, event: QuestionEvent): void {
  const { roundNum, text: question, sourceType = 'voice' } = event;
  const { rounds, pinnedRound, skippedRounds } = live.get();
  const isTyped = sourceType === 'manual';
  const retried = isTyped && rounds.find((round) => isAskedAnew(round, question));
  if (retried) {
    giveNumber(live, retried.roundNum, roundNum);
    return;
  }
  const uncertain = isTyped ? undefined : event.uncertain;
  const askedByHand = isTyped || undefined;
  const isMarked = findRound(skippedRounds, roundNum)?.isMarked ?? false;
  const unanswered = { answer: '', isAnswering: true, isMarked, saved: false };
  live.set({ skipNotice: undefined, pinnedRound: isTyped ? undefined : pinnedRound });
  appendRound(live, { roundNum, question, sourceType, uncertain, askedByHand, ...unanswered });
}

/** A screenshot's question that has been sent as a typed one, and waits for its number. */
function isAskedAnew({ roundNum, sourceType, question }: QaRound, asked: string): boolean {
  return roundNum < 0 && sourceType === 'manual' && question === asked;
}

/** A question that was skipped unfinished comes back when the interviewer goes on with it. */
function onQuestionState(live: Live, event: RoundState): void {
  const { roundNum } = event;
  const text = event.state === 'regenerated' && event.text?.trim();
  if (text && !findRound(live.get().rounds, roundNum))
    onQuestion(live, { roundNum, text, sourceType: 'voice' });
  else changeRound(live, roundNum, (round) => withQuestionState(round, event));
}

function onChunk(live: Live, { chunk, isEnd, latencyMs, ...event }: AnswerChunkEvent): void {
  if (chunk && live.get().skipNotice) live.set({ skipNotice: undefined });
  const roundNum = event.roundNum ?? lastRoundNum(live);
  changeRound(live, roundNum, (round) => {
    const next = withAnswerChunk(round, chunk, isEnd, latencyMs !== undefined);
    if (!isEnd || latencyMs === undefined || next.errored) return next;
    return { ...next, aiLatencyMs: next.aiLatencyMs ?? Math.round(latencyMs) };
  });
  if (isEnd) dropOutdatedCards(live, roundNum);
}

function onSkipped(live: Live, { roundNum, kind, message }: AnswerSkippedEvent): void {
  const { rounds, skippedRounds } = live.get();
  const round = findRound(rounds, roundNum);
  if (!round) return;
  const isWanted = kind === 'incomplete' && round.askedByHand;
  const kept = withAnswerSkipped(round) ?? (isWanted && withAnswerMissing(round));
  if (kept) {
    changeRound(live, roundNum, () => kept);
    return;
  }
  removeRound(live, roundNum);
  live.set({
    skippedRounds: [...skippedRounds, round],
    skipNotice: { kind, message: message.trim() || t(`floating.answerSkip.${kind}`) },
  });

  const previous = rounds[rounds.indexOf(round) - 1];
  if (kind !== 'duplicate' || !previous) return;
  showRound(live, previous.roundNum);
  live.set({ flashRound: previous.roundNum });
  live.timers.flash.set(FLASH_MS, () => live.set({ flashRound: undefined }));
}

/** The server's words for it blame the interviewer, who may not have said any of this. */
function withAnswerMissing(round: QaRound): QaRound {
  return withAnswerError(round, t('floating.answerSkip.typed'), 'server');
}

function lastRoundNum(live: Live): number | undefined {
  return live.get().rounds.at(-1)?.roundNum;
}
