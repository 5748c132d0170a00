import type { KnowledgeSource } from '#shared/knowledge/answers/sources';
import { termsOf } from '../../texts/terms';
import type { World } from '../../world';
import type { StoredVersion } from '../knowledge/records';

/** A passage of a document, without a line break. */
export type Excerpt = NonNullable<KnowledgeSource['detail']>;

const MAX_EXCERPTS = 5;
/** One term in common is chance. */
const MIN_SHARED_TERMS = 2;

/** A line, or 300 characters of a long one. What is shorter than a sentence is a heading. */
const PASSAGE = /\S.{7,299}/gu;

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
