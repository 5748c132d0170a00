import { generateAIAnswer, logged, regenerateRoundAnswer } from './answers';
import { detectVoiceQuestion } from './detect';
import type { AnswerRoad } from './road';
import { QuestionWiring, type QuestionWiringDeps } from './wiring';

/** What the owner of capture and recognition brings to the questions of its run. */
export interface LiveHearing
  extends Pick<
    QuestionWiringDeps,
    'emitTranscript' | 'turnProb' | 'autoTrigger' | 'latency' | 'provider' | 'debug'
  > {
  /** False once recognition has been wired anew: the old run shows and asks nothing more. */
  isLive(): boolean;
}

export function wireQuestionsOn(road: AnswerRoad, hearing: LiveHearing): QuestionWiring {
  const { isLive } = hearing;
  return new QuestionWiring({
    ...hearing,
    clock: road.clock,
    log: (line) => console.log(line),
    allocateRound: () => road.live.nextRound(),
    detect: (text) => detectVoiceQuestion(road, text),
    notify(name, ...args) {
      if (isLive()) road.audience()?.tell(name, ...args);
    },
    emitTranscript(mark) {
      if (isLive()) hearing.emitTranscript(mark);
    },
    answer(roundNum, question, hooks) {
      const round = { roundNum, question, sourceType: 'voice', hooks } as const;
      if (isLive()) generateAIAnswer(road, round).catch(logged('voice answer error'));
    },
    regenerate(roundNum, question, hooks) {
      const round = { roundNum, question, sourceType: 'voice', hooks } as const;
      if (isLive()) regenerateRoundAnswer(road, round, { cancelInflight: true });
    },
  });
}
