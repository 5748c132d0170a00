import { isRefusedForGood } from '../api/failure';
import { failureStatus } from '../api/failure-status';

/** Answers that outlived the page which couldn't save them. The server wants them before the end. */
export interface LateAnswers<Answer> {
  readonly answers: readonly Answer[];
  /** How often the server has failed at one of them. */
  readonly failures: number;
  /** What went wrong last. */
  readonly trouble?: unknown;
}

/**
 * Tries each of them, and gives what is left. A dead line costs neither an answer nor a try. All go out
 * at once, since a launch may wait for them.
 */
export async function sendLateAnswers<Answer>(
  { answers, failures }: LateAnswers<Answer>,
  save: (answer: Answer) => Promise<unknown>,
): Promise<LateAnswers<Answer>> {
  const left: { answer: Answer; error: unknown }[] = [];
  async function send(answer: Answer): Promise<void> {
    try {
      await save(answer);
    } catch (error) {
      if (!isRefusedForGood(error)) left.push({ answer, error });
      else console.error(`Late answer refused (${failureStatus(error)}), passed over`);
    }
  }
  await Promise.all(answers.map(send));
  const hasFailed = left.some(({ error }) => (failureStatus(error) ?? 0) >= 500);
  return {
    answers: left.map(({ answer }) => answer),
    failures: failures + Number(hasFailed),
    trouble: left[0]?.error,
  };
}

/** Whether the end of their session has to wait: until the server has failed at them `tries` times. */
export function holdsUpEnd({ answers, failures }: LateAnswers<unknown>, tries: number): boolean {
  return answers.length > 0 && failures < tries;
}
