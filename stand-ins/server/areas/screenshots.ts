import { SCREEN_QUESTION } from '../../screen-task';
import { text, type Upload, upload } from '../body';
import { eventStream, frame, type Piece, pause } from '../replies';
import { type Area, Refusal } from '../routes';
import type { World } from '../world';
import { answerIn, runningInterview } from './answers';
import { paced, tokensOf } from './answers-model';
import { lastRoundNumber, storeRound } from './answers-rounds';

/** What a model takes to read a picture. */
const READING_MS = 600;

const JPEG_BEGINNING = 'ffd8ff';

function checkJpeg(body: unknown, name: string): void {
  const { type, bytes } = upload(body, name);
  if (type !== 'image/jpeg' || bytes.toString('hex', 0, 3) !== JPEG_BEGINNING) {
    throw new Refusal(400, '图片格式不支持');
  }
}

/** Answers to pictures of the screen. Each is taken to show the task that the shell displays. */
export function screenshots(world: World) {
  /** The round is stored only for a client that has listened to the end. */
  function* analysis(interviewId: string, thumbnail: Upload): Generator<Piece> {
    const questionText = SCREEN_QUESTION;
    const questionType = 'algorithm';
    const aiAnswer = answerIn(world, interviewId, questionText);
    yield pause(READING_MS);
    yield frame({ type: 'question-identified', data: { questionText, questionType } });
    yield* paced(tokensOf(aiAnswer), (chunk) => frame({ type: 'answer-chunk', data: { chunk } }));
    const { id } = storeRound(world, {
      interviewId,
      // Clients number their questions without the pictures, so these share the number before them.
      roundNumber: lastRoundNumber(world, interviewId),
      sourceType: 'screenshot',
      questionText,
      aiAnswer,
      screenshot: { questionType, thumbnail },
    });
    yield frame({ type: 'done', qaId: id });
  }

  return {
    endpoints: {
      'POST /ai/analyze-screenshot': (call) => {
        const interviewId = runningInterview(world, call, text(call.body, 'interviewId'));
        for (const part of ['image', 'thumbnail']) checkJpeg(call.body, part);
        return eventStream(analysis(interviewId, upload(call.body, 'thumbnail')));
      },
    },
  } satisfies Area;
}
