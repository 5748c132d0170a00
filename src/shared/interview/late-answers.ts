import { isRefusedForGood } from '../api/failure';
import { failureStatus } from '../api/failure-status';

/** The server was at work on it. Any other trouble is the line's, or that of a server just now away. */
const HAS_FAILED = 500;

/** Answers that outlived the page which couldn't save them. The server wants them before the end. */
export interface LateAnswers<Answer> {
  readonly answers: readonly Answer[];
  /** How often the server has failed at one of them. */
  readonly failures: number;
  /** What went wrong last. */
  readonly trouble?: unknown;
}

/** Tries each of them, and gives what is left. A dead line costs neither an answer nor a try. */
export async function sendLateAnswers<Answer>(
  { answers, failures }: LateAnswers<Answer>,
  save: (answer: Answer) => Promise<unknown>,
): Promise<LateAnswers<Answer>> {
  const left: Answer[] = [];
  let trouble: unknown;
  let hasFailed = false;
  for (const [index, answer] of answers.entries()) {
    try {
      await save(answer);
    } catch (error) {
      const status = failureStatus(error) ?? 0;
      if (isRefusedForGood(error)) {
        console.error(`Late answer refused (${status}), passed over`);
        continue;
      }
      trouble = error;
      hasFailed ||= status === HAS_FAILED;
      left.push(answer);
      // Without an answer of the server's own, the others would be tried in vain.
      if (status < 500) {
        left.push(...answers.slice(index + 1));
        break;
      }
    }
  }
  return { answers: left, failures: failures + Number(hasFailed), trouble };
}

/** Whether the end of their session has to wait: until the server has failed at them `tries` times. */
export function holdsUpEnd({ answers, failures }: LateAnswers<unknown>, tries: number): boolean {
  return answers.length > 0 && failures < tries;
}
