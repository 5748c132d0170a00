import * as v from 'valibot';
import { ifValid } from '#shared/base/schemas';
import { answer } from '../bridge/answer';
import {
  handleExpandConcept,
  handleManualQuestion,
  handleRegenerateAnswer,
} from '../questions/index';

const TextIfAny = ifValid(v.string());

const ExpandRequest = v.object({
  expansionId: v.string(),
  conceptText: v.string(),
  actionType: v.string(),
  // A plain expansion needs no round; one from knowledge refuses a round below 1.
  roundNum: v.fallback(v.number(), 0),
  parentQaId: TextIfAny,
  parentAnswerRevisionId: TextIfAny,
  questionContext: TextIfAny,
  answerContext: TextIfAny,
  answerDepth: TextIfAny,
});

/** What the person asks for in the floating window. The answers come as events. */
export function registerQuestionRequests(): void {
  answer('interview:ask', {
    read: [v.fallback(v.string(), '')],
    reply(text) {
      handleManualQuestion(text);
      return true;
    },
  });
  answer('interview:regenerate', {
    read: [v.object({ roundNum: v.number(), questionText: v.string() })],
    unreadable: false,
    reply({ roundNum, questionText }) {
      handleRegenerateAnswer(roundNum, questionText);
      return true;
    },
  });
  answer('interview:expand', {
    read: [ExpandRequest],
    unreadable: false,
    reply: (request) => handleExpandConcept(request).catch(() => false),
  });
}
