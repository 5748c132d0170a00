/*
 * Answers interview questions from the notes selected for an interview, expands parts of those
 * answers and tells screenshot answers anew. A call becomes a `Commission`, meaning a text, its
 * excerpts and a way to store the result, and a `Generation` writes it out over time. The family's
 * `Ledger` remembers the operation by its id, so a repeated POST gets the status and not a second
 * answer. Storing waits until the text is finished and goes through the one `Library`, which
 * numbers the revisions. The counters for rounds and for blocked generations are shared by all
 * requests of one `knowledgeAnswers` call.
 */
import * as v from 'valibot';
import { AnswerRequest, CODECS, ExpansionRequest } from '#shared/knowledge/answers/clients';
import type { KnowledgeRequestCodec } from '#shared/knowledge/answers/request-client';
import type { UnacceptedCancellation } from '#shared/knowledge/answers/status';
import { Identifier } from '#shared/knowledge/answers/strict';
import { positiveInteger } from '#shared/knowledge/checks';
import type { SourceType } from '#shared/questions/events';
import { read, text } from '../body';
import { type Area, type Call, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';
import { answerIn, runningInterview } from './answers';
import { answerTo, expansionOf, isAdvice } from './answers-model';
import { nextRoundNumber, storeRound } from './answers-rounds';
import { isSampleNote } from './knowledge/seed';
import { excerptsFor, versionsFor } from './knowledge-answers/excerpts';
import { type Commission, Generation } from './knowledge-answers/generation';
import { Ledger } from './knowledge-answers/ledger';
import { Library } from './knowledge-answers/library';
import { ownAnswerTo } from './knowledge-answers/own-answers';
import { knowledgeScreenshots } from './knowledge-answers/screenshots';
import { FROM_NOTES } from './knowledge-answers/wording';

/**
 * The header arrives as text and is turned into a number before the check sees it. Without the
 * header the result is undefined, and `answer` counts the round itself.
 */
const RoundHeader = v.optional(v.pipe(v.string(), v.transform(Number), positiveInteger));

/**
 * Told of an id that was closed before any operation was accepted under it, so there is no
 * generation whose state could be given.
 */
function closingReceipt(unaccepted: UnacceptedCancellation) {
  return { operationId: unaccepted.operationId, state: 'CANCELED', canceled: true, unaccepted };
}

/** Answers that draw on knowledge bases. */
export function knowledgeAnswers(world: World) {
  // Shared by the families: a regeneration adds its revision to the list that the first answer of
  // the round began.
  const library = new Library(world);
  /** By interview, the highest round that was begun: its number is taken before it is stored. */
  const begunRounds = new Map<string, number>();
  // How many of the coming generations are still to be blocked. Two calls of `blockNext` block the
  // next two, whichever family they belong to.
  let toBlock = 0;

  // The count goes down when a generation is made, not when it fails, so a repeated request that
  // is only retold uses up nothing.
  function generate(operationId: string, commission: Commission): Generation {
    const isBlocked = toBlock > 0;
    if (isBlocked) toBlock--;
    return new Generation(world.clock, operationId, commission, isBlocked);
  }

  /** The four requests that every family has. */
  function family(
    { resource, kind }: KnowledgeRequestCodec<unknown>,
    commissionOf: (call: Call, interviewId: string) => Commission,
    createdUnder = '',
  ): Endpoints {
    // Each family has its own ledger, so the same operation id can stand for an answer and for an
    // expansion without a clash.
    const ledger = new Ledger<Generation>(world, kind);
    return {
      [`POST /knowledge/interviews/{id}${createdUnder}/${resource}`]: (call: Call) => {
        const interviewId = runningInterview(world, call, call.params.id ?? '');
        const operationId = text(call.body, 'operationId');
        // Not called until `accept` has let the id through. Building the commission earlier would
        // take a round number even for a closed or repeated id.
        const begin = () => generate(operationId, commissionOf(call, interviewId));
        const known = ledger.find(call, operationId);
        return known ? known.retell() : ledger.accept(call, operationId, begin).stream();
      },
      [`GET /knowledge/interviews/{id}/${resource}/{op}`]: (call: Call) => ledger.get(call).status,
      [`GET /knowledge/interviews/{id}/${resource}/{op}/cancellation`]: (call: Call) =>
        closingReceipt(ledger.proofOfClosing(call)),
      [`POST /knowledge/interviews/{id}/${resource}/{op}/cancel`]: (call: Call) => {
        const generation = ledger.find(call);
        // A cancellation may overtake the request it cancels. Closing the id makes `accept` refuse
        // that request with 409 when it arrives.
        if (!generation) return closingReceipt(ledger.close(call));
        generation.cancel();
        // Read after `cancel`, which leaves an ended generation as it is: for one that had
        // finished, this gives COMPLETED with `canceled` false.
        const { operationId, state } = generation.status;
        return { operationId, state, canceled: state === 'CANCELED' };
      },
    };
  }

  // Sources are tried in order: an answer in the user's own notes, then passages of those notes,
  // then the sample notes. The first two keep the sample's story out of the answer.
  function draftOf(interviewId: string, question: string) {
    const versions = versionsFor(world, interviewId);
    const brought = versions.filter(({ content }) => !isSampleNote(content));
    const own = ownAnswerTo(brought, question);
    if (own) return own;
    const noted = excerptsFor(brought, question);
    const isNoted = noted.length > 0;
    // What people have written themselves goes before the sample's story, and beside what holds for everybody.
    const text = isNoted ? answerTo(question, null) : answerIn(world, interviewId, question);
    const excerpts = isNoted ? noted : excerptsFor(versions, question);
    const [closest] = excerpts;
    // Without a passage there is nothing to quote. When only sample notes match and the text isn't
    // advice, the text stays as it is and the excerpts are merely cited.
    if (!closest || !(isNoted || isAdvice(text))) return { text, excerpts };
    // Nobody has the time to read advice before what they wrote down themselves.
    const known = isAdvice(text) ? '' : `${text}\n\n`;
    // Only the closest passage is written into the text; the others go along as excerpts and are
    // cited.
    return { text: `${known}${FROM_NOTES}${closest.excerpt}`, excerpts };
  }

  function answer(
    interviewId: string,
    questionText: string,
    sourceType: SourceType,
    askedAs?: number,
  ): Commission {
    const begun = begunRounds.get(interviewId) ?? 0;
    // A round that is still being written isn't stored yet. If round 3 was begun and
    // `nextRoundNumber` still gives 3, the new round becomes 4. A number in the header goes before
    // both.
    const roundNumber = askedAs ?? Math.max(begun + 1, nextRoundNumber(world, interviewId));
    // Asking round 2 again after round 5 leaves 5 as the highest, so the next round doesn't take a
    // used number.
    begunRounds.set(interviewId, Math.max(begun, roundNumber));
    return {
      ...draftOf(interviewId, questionText),
      members: { kind: 'TEXT', qa: null },
      // `Generation` takes this function out of the commission and calls it bare, so it must not
      // use `this`. It isn't called for a cancelled or blocked generation.
      store(aiAnswer, sources) {
        const round = { interviewId, roundNumber, questionText, aiAnswer, sourceType };
        return { qa: library.revise(storeRound(world, round), sources) };
      },
    };
  }

  function askedAnswer(call: Call, interviewId: string): Commission {
    const { question, sourceType } = read(AnswerRequest, call.body);
    return answer(interviewId, question, sourceType, read(RoundHeader, call.headers['x-qv-round']));
  }

  function expansion(call: Call, interviewId: string): Commission {
    const wanted = read(ExpansionRequest, call.body);
    const { aiAnswer, answerRevisionId = null } = library.round(interviewId, wanted.parentQaId);
    // A client that names no parent revision means the current one. A round without a revision
    // counts as null, to be comparable with a null from the client.
    const { conceptText, parentAnswerRevisionId = answerRevisionId } = wanted;
    if (parentAnswerRevisionId !== answerRevisionId) throw new Refusal(409, '回答版本已更新');
    if (!aiAnswer.includes(conceptText)) throw new Refusal(400, '所选内容不在回答中');
    return {
      text: expansionOf(conceptText),
      excerpts: excerptsFor(versionsFor(world, interviewId), conceptText),
      members: { kind: 'EXPANSION', ...wanted, parentAnswerRevisionId, expansion: null },
      // The parent answer gets no new revision; an expansion is kept under an id of its own.
      store: (text, sources) => ({ expansion: library.keepExpansion(interviewId, text, sources) }),
    };
  }

  function regeneration(call: Call, interviewId: string): Commission {
    const round = library.round(interviewId, call.params.qa);
    const previousRevisionId = read(Identifier, text(call.body, 'expectedAnswerRevisionId'));
    if (round.sourceType !== 'screenshot') throw new Refusal(400, 'not a screenshot answer');
    // Whoever asks from an outdated revision is refused before anything is drafted.
    if (round.answerRevisionId !== previousRevisionId) throw new Refusal(409, '回答版本已更新');
    // The notes are searched again, so the new telling can draw on a selection that has changed
    // since the first.
    const { text: answered, excerpts } = draftOf(interviewId, round.questionText);
    return {
      text: `换一种讲法。\n\n${answered}`,
      excerpts,
      members: { qaId: round.id, previousRevisionId, revisionId: null, qa: null },
      store(aiAnswer, sources) {
        // The stored round itself is changed, and keeps its id and number. Earlier revisions hold
        // their own copies and still tell the old text. Until this runs, readers see the previous
        // answer.
        const qa = library.revise(Object.assign(round, { aiAnswer }), sources);
        return { qa, revisionId: qa.answerRevisionId };
      },
    };
  }

  // Questions read from pictures go through the same `answer` and `generate`, so they take round
  // numbers and can be blocked like typed ones.
  const screenshots = knowledgeScreenshots(world, (interviewId, operationId, question) =>
    generate(operationId, answer(interviewId, question, 'screenshot')),
  );

  return {
    endpoints: {
      ...family(CODECS.answer, askedAnswer),
      ...family(CODECS.expansion, expansion),
      ...family(CODECS.screenshotRetry, regeneration, '/qa/{qa}'),
      ...screenshots.endpoints,
      ...library.endpoints(),
    },
    steer: {
      /** The next generation is stopped for its content, after its first words. */
      blockNext: () => void toBlock++,
      /** The questions that the next picture shows; none for a picture without any. */
      recognizeNext: screenshots.recognizeNext,
    },
  } satisfies Area;
}
