/*
 * Picks what to show for the answer of one round: placeholder bars, a failure card, or the written
 * text with its references. AnswerBody makes that choice, and WrittenAnswer then strips the
 * references off the readable text and hands the rest either to the markdown view or, for a
 * finished answer from own experience, to the block view. LedText wraps the markdown and measures
 * its first paragraph, so that the styling can tell a short lead from a long one. The text may
 * still be growing, so the steps that need a complete answer wait until the round is neither
 * answering nor errored.
 */
import { useLayoutEffect, useRef } from 'react';
import { type QaRound, readableAnswer } from '#shared/interview/qa-round';
import { splitAnswerReferences } from '#shared/knowledge/answer-references';
import {
  isOwnExperienceAnswer,
  splitExperienceCitations,
  streamingAnswerBody,
} from '#shared/knowledge/own-experience';
import { t } from '#shared/text/i18n';
import { ExperienceBlocksView } from '../../frame/widgets/answer/experience-blocks';
import { MemoMarkdown } from '../../frame/widgets/answer/memo-markdown';
import { Tag } from '../../frame/widgets/tag';
import { AnswerReferencesSection, answerSourceTitlesLoader } from '../../knowledge/index';
import { useLiveState } from '../live/live-context';
import { AnswerFailureCard, ScreenshotFailureCard } from './failure-cards';

/** A lead that is higher than two lines would leave no room to read the rest below it. */
const STICKY_LEAD_MAX_LINES = 2.5;

export function AnswerBody(props: { round: QaRound; onManualInput: () => void }) {
  const { round } = props;
  const hasText = readableAnswer(round) !== '';
  // Tested before the failures, so a round being answered without text yet shows the bars even if
  // it is still marked as errored.
  if (round.isAnswering && !hasText) {
    return (
      <div className="qv-answer-bones" aria-hidden>
        <i />
        <i />
        <i />
      </div>
    );
  }
  if (round.errored && round.screenshotFailure) return <ScreenshotFailureCard round={round} />;
  return (
    <>
      {(hasText || !round.errored) && <WrittenAnswer round={round} />}
      {round.errored && <AnswerFailureCard {...props} />}
    </>
  );
}

function WrittenAnswer({ round }: { round: QaRound }) {
  const { isAnswering, errored, choice, knowledgeManaged, qaId, answerRevisionId = null } = round;
  // An answer that broke off counts as unfinished too: its text goes through streamingAnswerBody
  // and the markdown isn't told that it is complete.
  const isWhole = !isAnswering && !errored;
  const interviewId = useLiveState((state) => state.interviewId);
  const hasPopup = useLiveState(({ selectionPopup }) => selectionPopup !== undefined);
  const { body, references } = splitAnswerReferences(readableAnswer(round));
  // Null until the answer is whole. Until then the references come from splitAnswerReferences, and
  // no part after the citations is drawn.
  const experience = isWhole ? splitExperienceCitations(body) : null;
  const isExperience = isOwnExperienceAnswer(body);
  // Titles are looked up by interview and question, so without either id, or for an answer not
  // marked knowledgeManaged, no loader is passed.
  const hasTitles = knowledgeManaged && qaId && interviewId;
  return (
    <div className="qv-answer-body" data-streaming={isAnswering}>
      {isExperience && isWhole ? (
        <ExperienceBlocksView text={experience?.before ?? body} />
      ) : (
        <>
          {choice && (
            <Tag tone="info">
              {t(
                choice.multiple ? 'floating.answer.choiceMultiple' : 'floating.answer.choiceSingle',
              )}
            </Tag>
          )}
          <LedText
            content={isWhole ? body : streamingAnswerBody(body)}
            complete={isWhole}
            cursor={isAnswering && !hasPopup}
            hasLead={!isExperience}
          />
        </>
      )}
      {experience?.after && <ExperienceBlocksView text={experience.after} />}
      <AnswerReferencesSection
        key={answerRevisionId}
        references={experience?.references ?? references}
        loadTitles={
          hasTitles ? answerSourceTitlesLoader(interviewId, qaId, answerRevisionId) : undefined
        }
      />
    </div>
  );
}

/** Its first paragraph is what can be said at once: it is larger, and stays in sight if it is short. */
function LedText(props: { content: string; complete: boolean; cursor: boolean; hasLead: boolean }) {
  const { hasLead, ...text } = props;
  const frame = useRef<HTMLDivElement>(null);

  // Set up once on mount. Text that arrives later changes the height of the frame, which calls the
  // observer again, and the lead is looked up anew each time because the markdown may have
  // replaced its element.
  useLayoutEffect(() => {
    const element = frame.current;
    if (!element) return;
    const observer = new ResizeObserver(() => {
      const lead = element.querySelector('.qv-answer-text > :first-child');
      if (!lead) return;
      const lineHeight = Number.parseFloat(getComputedStyle(lead).lineHeight);
      // With a line height of 24px the limit is 60px: a lead of two lines (48px) gets "true", one
      // of three (72px) "false". A line height that is no number, such as "normal", parses to NaN
      // and gives "false".
      element.dataset.sticky = String(lead.clientHeight < lineHeight * STICKY_LEAD_MAX_LINES);
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  return (
    <div ref={frame} className={hasLead ? 'qv-answer-led' : undefined}>
      <MemoMarkdown {...text} choice />
    </div>
  );
}
