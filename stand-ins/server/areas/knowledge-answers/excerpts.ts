import type { KnowledgeSource } from '#shared/knowledge/answers/sources';
import type { World } from '../../world';
import type { StoredVersion } from '../knowledge/records';

/** A passage of a document, without a line break. */
export type Excerpt = NonNullable<KnowledgeSource['detail']>;

const MAX_EXCERPTS = 5;
/** One term in common is chance. */
const MIN_SHARED_TERMS = 2;

/** A line, or 300 characters of a long one. What is shorter than a sentence is a heading. */
const PASSAGE = /\S.{7,299}/gu;
/** What questions are made of, whatever they are about. */
export const EMPTY_WORDS =
  /为什么|什么|怎么|如何|如果|一个|一下|[你我的了吗呢那]|\b(?:an?|the|what|which|who|how|why|where|when|is|are|do|does|did|can|could|would|have|and|to|of|in|for|with|about|me|us|our|your?|tell|introduce|little|greatest|biggest)\b/gi;

/** What the interview draws on, without what was deleted meanwhile. */
export function versionsFor({ knowledge }: World, interviewId: string): StoredVersion[] {
  const selected = knowledge.selections.get(interviewId) ?? [];
  return knowledge.versions.filter(({ id }) => selected.includes(id));
}

/** The passages that have most in common with a text. */
export function excerptsFor(world: World, interviewId: string, text: string): Excerpt[] {
  const asked = termsOf(text);
  const needed = Math.min(MIN_SHARED_TERMS, Math.max(asked.size, 1));
  return versionsFor(world, interviewId)
    .flatMap((version) => passagesOf(version, PASSAGE))
    .map(({ detail, terms }) => ({
      detail,
      shared: [...asked].filter((term) => terms.has(term)).length,
    }))
    .filter(({ shared }) => shared >= needed)
    .sort((one, other) => other.shared - one.shared)
    .slice(0, MAX_EXCERPTS)
    .map(({ detail }) => detail);
}

/** A question with its answer is found by both, but only the answer is quoted. */
export function passagesOf({ document, number, content }: StoredVersion, passage: RegExp) {
  const question = content.question ?? '';
  return [...content.text.matchAll(passage)]
    .filter(({ index }) => index >= question.length)
    .map(({ 0: excerpt, index: start }) => ({
      terms: termsOf(`${question} ${excerpt}`),
      detail: {
        documentId: document.id,
        title: document.title,
        versionNumber: number,
        excerpt,
        start,
        end: start + excerpt.length,
        pages: [],
      },
    }));
}

/** Words; of Chinese, which doesn't mark them, every two characters that stand side by side. */
export function termsOf(text: string): Set<string> {
  const terms = text
    .toLowerCase()
    .replace(EMPTY_WORDS, ' ')
    .matchAll(/[a-z0-9]{3,}|(?=(\p{Script=Han}{2}))/gu);
  return new Set([...terms].map(([word, twoCharacters]) => twoCharacters ?? word));
}
