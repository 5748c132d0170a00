/** What questions are made of, whatever they are about. */
export const QUESTION_WORDS =
  /为什么|什么|怎么|如何|如果|一个|一下|[你我的了吗呢那]|\b(?:an?|the|what|which|who|how|why|where|when|is|are|do|does|did|can|could|would|have|and|to|of|in|for|with|about|me|us|our|your?|tell|introduce|little|greatest|biggest)\b/gi;

/** Words; of Chinese, which doesn't mark them, every two characters that stand side by side. */
export function termsOf(text: string): Set<string> {
  const terms = text
    .toLowerCase()
    .replace(QUESTION_WORDS, ' ')
    .matchAll(/[a-z0-9]{3,}|(?=(\p{Script=Han}{2}))/gu);
  return new Set([...terms].map(([word, twoCharacters]) => twoCharacters ?? word));
}
