import { event, trustedPage } from '#shared/bridge/rows';
import type {
  AnswerChunkEvent,
  AnswerErrorEvent,
  AnswerSkippedEvent,
  ExpandChunkEvent,
  ExpandConceptRequest,
  QuestionEvent,
  QuestionState,
  QuestionUpdate,
} from '#shared/questions/events';

/** The questions that are noticed, and their answers. */
export const questions = {
  requests: {
    'interview:ask': trustedPage<[text: string], boolean>(),
    /** Only false is a refusal: a plain expansion replies nothing, once its events are over. */
    'interview:expand': trustedPage<[request: ExpandConceptRequest], boolean | undefined>(),
    'interview:regenerate': trustedPage<[{ roundNum: number; questionText: string }], boolean>(),
  },
  messages: {},
  events: {
    'question:new': event<[QuestionEvent]>(),
    'question:text': event<[QuestionUpdate]>(),
    'question:round-state': event<[QuestionState]>(),
    'answer:chunk': event<[AnswerChunkEvent]>(),
    'answer:error': event<[AnswerErrorEvent]>(),
    'answer:skipped': event<[AnswerSkippedEvent]>(),
    'expansion:chunk': event<[ExpandChunkEvent]>(),
  },
};
