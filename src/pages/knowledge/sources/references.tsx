/*
 * Shows the passages that an answer quotes, folded at first, each with the title of its source.
 * The quotations arrive with the answer, while the titles are fetched separately by a loader that
 * the caller supplies. The two loader factories bind the ids of an answer or an expansion and send
 * no request until the loader is called. The list can be read before the titles arrive, since a
 * label stands in for a title not found.
 */
import { useState } from 'react';
import type { AnswerReference } from '#shared/knowledge/answer-references';
import type { KnowledgeSources } from '#shared/knowledge/answers/sources';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { api } from '../../frame/api/api';
import { PlainText } from '../../frame/widgets/answer/experience-blocks';
import { FoldToggle } from './fold-toggle';

const ANSWER_REFERENCES_TITLE = '资料原文';
const ANSWER_REFERENCES_NOTE = '下面几句原样出自你这场选用的资料。';

/** The titles of documents by the labels that quotations carry. */
type Titles = ReadonlyMap<string, string>;
export type TitlesLoader = () => Promise<Titles>;

export function answerSourceTitlesLoader(
  interviewId: string,
  qaId: string,
  revisionId: string | null,
): TitlesLoader {
  return async () => titlesOf(await api.getAnswerSources(interviewId, qaId, revisionId));
}

export function expansionSourceTitlesLoader(interviewId: string, resultId: string): TitlesLoader {
  return async () => titlesOf(await api.getExpansionSources(interviewId, resultId));
}

/**
 * Sources without a title are left out, so that looking up their label finds nothing and falls
 * back to the label. If two sources share a label, the later title wins.
 */
function titlesOf({ sources }: KnowledgeSources): Titles {
  return new Map(
    sources.flatMap(({ label, detail }) => (detail?.title ? [[label, detail.title]] : [])),
  );
}

interface ReferencesProps {
  references: readonly AnswerReference[];
  /** Asked once, at the first opening. Where it fails, the labels stand for the titles. */
  loadTitles?: TitlesLoader | undefined;
}

/** What an answer quotes word for word. */
export function AnswerReferencesSection({ references, loadTitles }: ReferencesProps) {
  const [isOpen, setOpen] = useState(false);
  const [titles, setTitles] = useState<Titles>();
  // Below the hooks, so that their order stays the same when the references appear or vanish
  // between renders.
  if (references.length === 0) return null;

  function toggle(): void {
    setOpen(!isOpen);
    if (titles || !loadTitles) return;
    // The empty map marks the titles as asked for. It is truthy, so closing and opening again
    // sends no second request, and it remains in place if the request fails.
    setTitles(new Map());
    loadTitles().then(setTitles, () => {});
  }

  return (
    <div className="qv-sources">
      <FoldToggle isOpen={isOpen} onClick={toggle}>
        {`${ANSWER_REFERENCES_TITLE} · ${t('knowledge.references.count', { n: references.length })}`}
      </FoldToggle>
      {isOpen && <AnswerReferenceList references={references} titles={titles} />}
    </div>
  );
}

function AnswerReferenceList(props: {
  references: readonly AnswerReference[];
  titles: Titles | undefined;
}) {
  // A quotation from the resume gets a fixed name without a lookup. For the rest, a label "S1"
  // shows its title if the map has one, and otherwise "S1" itself.
  const sourceOf = ({ resume, label }: AnswerReference) =>
    resume ? t('knowledge.references.resume') : (props.titles?.get(label) ?? label);
  return (
    <div className="qv-sources-box">
      <p>{ANSWER_REFERENCES_NOTE}</p>
      {props.references.map((reference, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: quotations may share their label, and never move
        <blockquote key={index}>
          <PlainText text={reference.quote} />
          <cite>{joinPresent([sourceOf(reference), reference.meta])}</cite>
        </blockquote>
      ))}
    </div>
  );
}
