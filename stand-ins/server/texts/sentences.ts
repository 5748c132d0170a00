import { bullets } from '#shared/resumes/outline';

/** One line may hold several. Marks and numbers of lists are no part of them. */
export function sentencesIn(lines: string[]): string[] {
  return bullets(lines.join('\n').replace(/[。；;]|\.$/gm, '\n'));
}
