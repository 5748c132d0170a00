/*
 * Keeps the cards that explain a piece of text selected in an answer. `requestExpansion` adds an
 * empty card and asks the core, whose events then fill it by id. Plain cards grow chunk by chunk;
 * knowledge cards are set by numbered updates and belong to one revision of the answer. When a
 * round is answered anew, its cards are first marked as outdated and dropped once the new answer
 * is complete. All of this works on `cards` in the live state, with `removedCards` remembering
 * what the user has dismissed.
 */
import { type QaRound, readableAnswer } from '#shared/interview/qa-round';
import { sourceOfSelection } from '#shared/interview/selection-source';
import { matchesAnswerSelection } from '#shared/knowledge/answers/identity';
import {
  type KnowledgeExpansionUpdate,
  knowledgeExpansionPatch,
  matchesKnowledgeExpansionParent,
} from '#shared/knowledge/answers/updates';
import type { ExpansionAction } from '#shared/questions/events';
import { t } from '#shared/text/i18n';
import { core, tryCore } from '../../frame/bridge';
import { type Live, together } from './live';
import { closeSelectionPopup } from './selection';
import { currentRound, type ExpansionCard, findRound, type LiveState } from './state';
import { showToast } from './toast';

const ANSWER_CONTEXT_CHARS = 500;

export function followExpansions(live: Live): () => void {
  return together(
    core().on('expansion:chunk', ({ expansionId, chunk, isEnd, errored, replace }) => {
      const card = findCard(live, expansionId);
      // A chunk may arrive after its card was removed. Knowledge cards take their content from
      // their own updates, so chunks are not for them.
      if (!card || card.knowledgeManaged) return;
      // With `ab` on the card, the chunk `c` gives `abc`, or just `c` with `replace`. An error,
      // once set, outlasts later chunks.
      const content = replace ? chunk : card.content + chunk;
      changeCard(live, card.id, {
        content,
        isGenerating: !isEnd,
        errored: card.errored || errored,
      });
    }),
    core().on('knowledge-expansion:update', (update) => applyExpansionUpdate(live, update)),
  );
}

/** A knowledge card belongs to one revision of its round's answer. */
export function isCardOf(round: QaRound | undefined, card: ExpansionCard): boolean {
  // For a plain card the same round is enough. Without a round no card matches.
  return card.roundNum === round?.roundNum && (!card.knowledgeManaged || isParent(round, card));
}

/** Whether the text that stands still for a selection is still the current round's saved answer. */
export function isFrozenAnswerCurrent(state: LiveState): boolean {
  const [seen, round] = [state.frozen?.round, currentRound(state)];
  const { interviewId } = state;
  if (!seen || !round) return false;
  // The same interview id is put on both sides, so only the rounds themselves can make a
  // difference.
  return matchesAnswerSelection({ ...seen, interviewId }, { ...round, interviewId });
}

export async function requestExpansion(live: Live, text: string, action: ExpansionAction) {
  const state = live.get();
  const round = currentRound(state);
  if (!round) return;
  // A knowledge card needs a finished answer with an id to hang on, so the user is asked to wait.
  // The popup and the selection stay for another try.
  if (round.knowledgeManaged && (round.isAnswering || !round.qaId)) {
    showToast(live, t('floating.window.waitOriginal'));
    return;
  }
  closeSelectionPopup(live);
  window.getSelection()?.removeAllRanges();
  // Looks at the state as read before the popup was closed. If the answer has changed since the
  // selection, the text may no longer occur in it.
  if (round.knowledgeManaged && !isFrozenAnswerCurrent(state)) {
    showToast(live, t('floating.window.answerVersionChanged'));
    return;
  }

  const { roundNum } = round;
  const id = `exp-${crypto.randomUUID()}`;
  const card = { id, roundNum, conceptText: text, action, content: '', collapsed: false };
  // The card is there before the core is asked, because `expansion:chunk` ignores an id that it
  // can't find.
  live.set({ cards: [...state.cards, { ...card, isGenerating: true }] });
  const fail = (content: string) =>
    changeCard(live, id, { content, isGenerating: false, errored: true });
  try {
    const accepted = await core().invoke('interview:expand', {
      expansionId: id,
      roundNum,
      parentQaId: round.qaId,
      parentAnswerRevisionId: round.answerRevisionId,
      // The server expands only what it finds, letter for letter, in the answer that it keeps.
      conceptText: round.knowledgeManaged ? sourceOfSelection(round.answer, text) : text,
      actionType: action,
      questionContext: round.question,
      answerContext: readableAnswer(round).slice(0, ANSWER_CONTEXT_CHARS),
      answerDepth: state.style.depth,
    });
    // Only an explicit `false` is a refusal. A call that throws leaves open whether the core took
    // the request, hence the other text below.
    if (accepted === false) fail(t('floating.window.expandUnavailable'));
  } catch {
    fail(t('floating.window.expandUnconfirmed'));
  }
}

export function applyExpansionUpdate(live: Live, update: KnowledgeExpansionUpdate): void {
  const { cardId: id, roundNum, input, revision } = update;
  const { interviewId, rounds, cards } = live.get();
  // An unknown id makes a new card further down, so without the look at `removedCards` a late
  // update would bring back a dismissed one.
  if (update.interviewId !== interviewId || live.removedCards.has(id)) return;
  // An update for an earlier answer of the round is dropped here.
  if (!isParent(findRound(rounds, roundNum), input)) return;
  const old = findCard(live, id);
  // Updates may come twice or out of order: a card at revision 3 ignores 2 and 3 and takes 4. A
  // card that has no revision yet takes whichever comes first.
  if (old?.knowledgeRevision !== undefined && old.knowledgeRevision >= revision) return;

  // The card keeps the words as they were selected, without the marks that went to the server.
  const { conceptText, action } = old ?? input;
  const fields = { id, roundNum, conceptText, action, ...knowledgeExpansionPatch(update) };
  if (old) changeCard(live, id, fields);
  else live.set({ cards: [...cards, { ...fields, collapsed: false }] });
}

/** Another answer has been asked for. The core calls off what knowledge cards are still waiting for. */
export function outdateCards(live: Live, roundNum: number): void {
  // An empty array takes the card out of the list. So a knowledge card still being written goes at
  // once, while finished ones and plain ones stay, marked.
  const cards = live.get().cards.flatMap((card) => {
    if (card.roundNum !== roundNum) return card;
    return card.knowledgeManaged && card.isGenerating ? [] : { ...card, isOutdated: true as const };
  });
  live.set({ cards });
}

/** Once a round has another answer, the cards of its earlier ones go. */
export function dropOutdatedCards(live: Live, roundNum: number): void {
  const { rounds, cards } = live.get();
  const round = findRound(rounds, roundNum);
  // Until the new answer has its id, no knowledge card can be matched with it, so nothing is
  // dropped yet.
  if (!round || (round.knowledgeManaged && !round.qaId)) return;
  // While the answer is being written, or if it has failed, being outdated is no reason to drop a
  // card. A knowledge card of another revision goes all the same.
  const isNew = !round.isAnswering && !round.errored && !round.regenerationFailed;
  const kept = cards.filter(
    (card) => card.roundNum !== roundNum || (isCardOf(round, card) && !(isNew && card.isOutdated)),
  );
  // Leaves the state alone when nothing was dropped.
  if (kept.length < cards.length) live.set({ cards: kept });
}

export function changeCard(live: Live, id: string, change: Partial<ExpansionCard>): void {
  const cards = live.get().cards.map((card) => (card.id === id ? { ...card, ...change } : card));
  live.set({ cards });
}

export function removeCard(live: Live, id: string): void {
  // Remembered for good, so that an update already on its way can't restore the card.
  live.removedCards.add(id);
  live.set({ cards: live.get().cards.filter((card) => card.id !== id) });
  void tryCore('knowledge-expansion:dismiss', id);
}

function findCard(live: Live, id: string): ExpansionCard | undefined {
  return live.get().cards.find((card) => card.id === id);
}

function isParent(
  round: QaRound | undefined,
  child: Parameters<typeof matchesKnowledgeExpansionParent>[1],
): boolean {
  const parent = { id: round?.qaId, answerRevisionId: round?.answerRevisionId };
  return matchesKnowledgeExpansionParent(parent, child);
}
