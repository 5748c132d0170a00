/*
 * Splits a stored answer into its body and its quotations, and renders them apart. An answer from
 * the user's own experience is shown as plain text without its citations, any other as Markdown.
 * References found among the experience citations take precedence over those split from the whole
 * text.
 */
import { splitAnswerReferences } from '#shared/knowledge/answer-references';
import {
  friendlyOwnExperienceText,
  isOwnExperienceAnswer,
  splitExperienceCitations,
} from '#shared/knowledge/own-experience';
import { AigcBadge } from '../../frame/widgets/aigc-badge';
import { PlainText } from '../../frame/widgets/answer/experience-blocks';
import { MemoMarkdown } from '../../frame/widgets/answer/memo-markdown';
import { AnswerReferencesSection, type TitlesLoader } from './references';

/** A stored answer with its mark as a machine's and with what it quotes. */
export function AnswerText(props: { text: string; loadTitles?: TitlesLoader | undefined }) {
  const { body, references } = splitAnswerReferences(props.text);
  const experience = splitExperienceCitations(body);
  // Closes the gap left by the citations with a blank line. With "A" before and nothing after, the
  // join gives "A" and two line breaks, which `trimEnd` removes.
  const ownWords = experience ? [experience.before, experience.after].join('\n\n').trimEnd() : body;
  return (
    <div className="qv-stored-answer">
      {body.trim() && <AigcBadge compact />}
      {isOwnExperienceAnswer(body) ? (
        <div className="qv-stored-answer-plain">
          <PlainText text={friendlyOwnExperienceText(ownWords)} />
        </div>
      ) : (
        <MemoMarkdown content={body} choice />
      )}
      <AnswerReferencesSection
        references={experience?.references ?? references}
        loadTitles={props.loadTitles}
      />
    </div>
  );
}
