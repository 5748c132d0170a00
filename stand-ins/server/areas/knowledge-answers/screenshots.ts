/*
 * Takes an uploaded picture from recognition through the choice of a question to a streamed
 * answer. The ledger keeps a record under an operation id; the endpoints look it up, change it in
 * place and build their replies from it. The state sent out isn't stored: it is worked out from
 * the record and the clock at each request. Once an answer has begun, canceling and asking again
 * go to that answer instead of the picture.
 */
import { randomUUID } from 'node:crypto';
import type { UnacceptedCancellation } from '#shared/knowledge/answers/status';
import { isUploadSize } from '#shared/screenshot/knowledge-client';
import type { KnowledgeScreenshotQuestion } from '#shared/screenshot/knowledge-protocol';
import { SCREEN_QUESTION, SCREEN_TASK } from '../../../screen-task';
import { text, upload } from '../../body';
import { wireTime } from '../../clock';
import { type Call, type Endpoints, Refusal } from '../../routes';
import type { World } from '../../world';
import { runningInterview } from '../answers';
import type { Generation } from './generation';
import { Ledger } from './ledger';

/**
 * Half an hour, 1,800,000 ms, counted from recognition. It limits the wait for an answer to begin,
 * not the answer itself.
 */
const KEPT_MS = 30 * 60_000;

/** What every picture shows, unless a test says otherwise. */
const USUAL_QUESTIONS = [SCREEN_QUESTION, SCREEN_TASK.nextQuestion];

interface Screenshot {
  readonly id: string;
  readonly interviewId: string;
  readonly operationId: string;
  readonly answerOperationId: string;
  readonly expiresAtMs: number;
  readonly questions: KnowledgeScreenshotQuestion[];
  selected?: KnowledgeScreenshotQuestion | undefined;
  isCanceled?: true;
  answer?: Generation;
}

type BeginAnswer = (interviewId: string, operationId: string, question: string) => Generation;

function closingRecord(unacceptedCancellation: UnacceptedCancellation) {
  const { interviewId, operationId } = unacceptedCancellation;
  return {
    protocolVersion: 1,
    interviewId,
    operationId,
    state: 'CANCELED',
    unacceptedCancellation,
  };
}

/** Pictures in an interview with knowledge: recognised, chosen from, and answered. */
export function knowledgeScreenshots(world: World, beginAnswer: BeginAnswer) {
  const ledger = new Ledger<Screenshot>(world, 'SCREENSHOT_UPLOAD');
  // One list of texts for each coming recognition, taken from the front. An empty list means a
  // picture without questions, while no list at all means the usual ones.
  const foretold: string[][] = [];

  function recognize(interviewId: string, operationId: string): Screenshot {
    const questions = (foretold.shift() ?? USUAL_QUESTIONS).map(
      (text, at) => ({ id: `q${at + 1}`, text, type: at === 0 ? 'algorithm' : 'other' }) as const,
    );
    // A single question needs no choosing and is selected at once: one text gives READY, two give
    // AWAITING_SELECTION, none gives NO_QUESTION.
    return {
      id: randomUUID(),
      interviewId,
      operationId,
      answerOperationId: randomUUID(),
      expiresAtMs: world.clock.now() + KEPT_MS,
      questions,
      selected: questions.length === 1 ? questions[0] : undefined,
    };
  }

  // The order decides: a canceled picture is CANCELED whatever else holds, and a begun answer
  // keeps it from expiring. At exactly expiresAtMs it has not expired yet.
  function stateOf({ isCanceled, answer, expiresAtMs, questions, selected }: Screenshot) {
    if (isCanceled) return 'CANCELED';
    if (questions.length === 0) return 'NO_QUESTION';
    if (!answer && world.clock.now() > expiresAtMs) return 'EXPIRED';
    return selected ? 'READY' : 'AWAITING_SELECTION';
  }

  function statusOf(screenshot: Screenshot) {
    const { id, interviewId, operationId, answerOperationId, questions } = screenshot;
    const state = stateOf(screenshot);
    const recognition = { status: 'QUESTIONS', questions, requiresSelection: questions.length > 1 };
    return {
      protocolVersion: 1,
      id,
      interviewId,
      operationId,
      answerOperationId,
      state,
      expiresAt: wireTime(screenshot.expiresAtMs),
      recognition: state === 'READY' || state === 'AWAITING_SELECTION' ? recognition : null,
      selectedQuestion: state === 'READY' ? screenshot.selected : null,
      answer: screenshot.answer?.status ?? null,
    };
  }

  const running = (call: Call) => runningInterview(world, call, call.params.id ?? '');

  const endpoints: Endpoints = {
    'POST /knowledge/interviews/{id}/screenshots': (call) => {
      const interviewId = running(call);
      const operationId = text(call.body, 'operationId');
      if (!isUploadSize(upload(call.body, 'file').bytes.length)) throw new Refusal(413, '图片过大');
      // Sending the same operation again finds the first record, so recognition doesn't run twice
      // or use up another foretold list.
      return statusOf(
        ledger.find(call, operationId) ??
          ledger.accept(call, operationId, () => recognize(interviewId, operationId)),
      );
    },

    'GET /knowledge/interviews/{id}/screenshots/{op}': (call) => statusOf(ledger.get(call)),

    'GET /knowledge/interviews/{id}/screenshots/{op}/cancellation': (call) =>
      closingRecord(ledger.proofOfClosing(call)),

    'POST /knowledge/interviews/{id}/screenshots/{op}/selection': (call) => {
      const screenshot = ledger.get(call);
      const chosen = screenshot.questions.find(({ id }) => id === text(call.body, 'questionId'));
      if (!chosen) throw new Refusal(400, 'no such question');
      // The choice may change until the answer begins; after that, the answer would belong to
      // another question than the one selected.
      if (screenshot.answer) throw new Refusal(409, 'the answer has begun');
      screenshot.selected = chosen;
      return statusOf(screenshot);
    },

    'POST /knowledge/interviews/{id}/screenshots/{op}/cancel': (call) => {
      const screenshot = ledger.find(call);
      // With no picture under this id, the id itself is closed, and the reply has the form of the
      // cancellation record.
      if (!screenshot) return closingRecord(ledger.close(call));
      // isCanceled stays unset once there is an answer, so the picture keeps its state, and what
      // became of the answer is read from its own status.
      if (screenshot.answer) screenshot.answer.cancel();
      else screenshot.isCanceled = true;
      return statusOf(screenshot);
    },

    'POST /knowledge/interviews/{id}/screenshots/{op}/generation': (call) => {
      const screenshot = ledger.get(call);
      const { answer, answerOperationId, selected } = screenshot;
      // This comes before the check for READY, so asking again retells the same answer and begins
      // no second one.
      if (answer) return answer.retell();
      if (!selected || stateOf(screenshot) !== 'READY') throw new Refusal(409, 'not ready');
      screenshot.answer = beginAnswer(running(call), answerOperationId, selected.text);
      return screenshot.answer.stream();
    },
  };

  return { endpoints, recognizeNext: (questions: string[]) => void foretold.push(questions) };
}
