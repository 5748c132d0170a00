/*
 * Draws the parts around an answer's text: the heading with its buttons, a line about
 * regeneration, and the knowledge sources. Each takes the round from its parent and reads the rest
 * from the live state, such as whether work is still going on or a selection has frozen the text.
 * The two helper functions turn a round into a tag or a notice and return undefined when nothing
 * applies, in which case the element is left out.
 */
import { CopyOutlined, ReloadOutlined } from '@ant-design/icons';
import { type QaRound, readableAnswer } from '#shared/interview/qa-round';
import { showRegeneratedNotice } from '#shared/interview/round-folds';
import { STT_COPY } from '#shared/interview/stt-copy';
import { isOwnExperienceAnswer } from '#shared/knowledge/own-experience';
import { t } from '#shared/text/i18n';
import { AigcBadge } from '../../frame/widgets/aigc-badge';
import { Tag } from '../../frame/widgets/tag';
import { KnowledgeSourcesSlot } from '../../knowledge/index';
import { isFrozenAnswerCurrent } from '../live/expansions';
import { useLive, useLiveState } from '../live/live-context';
import { isKnowledgeScreenshot, regenerateCurrent } from '../live/rounds';
import { isBeingAnswered } from '../live/stalls';
import { savedAnswerOf } from '../live/state';
import { copyGenerated } from '../live/toast';
import { QuietButton } from '../screen/quiet-button';

export function AnswerHeader({ round }: { round: QaRound }) {
  const { errored, isAnswering } = round;
  const text = readableAnswer(round);
  const isBusy = useLiveState((state) => isBeingAnswered(state, round));
  // The round still says it is being answered, but isBeingAnswered finds nobody at work on it.
  // Regenerating is then offered even without text, as the user would otherwise have no way on
  // from here.
  const hasStalled = isAnswering && !isBusy;
  const live = useLive();
  const number = useLiveState(({ displayNumbers }) => displayNumbers.get(round.roundNum));
  const tag = tagOf(round);
  // A failed round loses its tag and the regenerate button, since its failure card may carry a
  // retry of its own. Copying stays possible for whatever text had arrived before it broke off.
  return (
    <div className="qv-floating-head">
      <h2>
        {round.sourceType === 'screenshot'
          ? t('floating.answer.titleScreenshot')
          : `${t('floating.answer.titleQ')}${number}`}
      </h2>
      {(text || !errored) && <AigcBadge compact />}
      {!errored && tag && <Tag>{tag}</Tag>}
      {(text || hasStalled) && !errored && !isKnowledgeScreenshot(round) && (
        <QuietButton
          icon={<ReloadOutlined />}
          label={t('floating.answer.regenerateLabel')}
          disabled={isBusy}
          onClick={() => regenerateCurrent(live)}
        >
          <span>{t('floating.answer.regenerate')}</span>
        </QuietButton>
      )}
      <QuietButton
        icon={<CopyOutlined />}
        label={t('floating.answer.copyLabel')}
        disabled={isAnswering || !text}
        onClick={() => copyGenerated(live, text, t('floating.window.answerCopied'))}
      >
        <span>{t('floating.answer.copy')}</span>
      </QuietButton>
    </div>
  );
}

/**
 * Own experience is tested first and so wins over knowledgeManaged. A blank answer gets no
 * technical tag, because "  " trims to an empty string.
 */
function tagOf({ answer, knowledgeManaged }: QaRound): string | undefined {
  if (isOwnExperienceAnswer(answer)) return t('floating.answer.tagPersonal');
  return knowledgeManaged && answer.trim() ? t('floating.answer.tagTech') : undefined;
}

export function RegenerationNotice({ round }: { round: QaRound }) {
  const text = regenerationText(round);
  if (!text) return null;
  return (
    <div className="qv-answer-notice" role="status">
      <ReloadOutlined aria-hidden /> {text}
    </div>
  );
}

/**
 * The order matters: a regeneration under way hides the failure of an earlier one, and a failure
 * hides the notice of success.
 */
function regenerationText(round: QaRound): string | undefined {
  if (round.awaitingRegen) return STT_COPY.regenerating;
  if (round.regenerationFailed) return STT_COPY.regenerationFailed;
  return showRegeneratedNotice(round) ? STT_COPY.regenerated : undefined;
}

/** Never the sources of another answer than the one whose text is on screen. */
export function AnswerSources({ round }: { round: QaRound }) {
  const interviewId = useLiveState((state) => state.interviewId);
  // With nothing frozen, the live answer is the one on screen. With a frozen one, the sources stay
  // only as long as isFrozenAnswerCurrent holds, and come back once the selection is let go.
  const isOnScreen = useLiveState((state) => !state.frozen || isFrozenAnswerCurrent(state));
  const saved = savedAnswerOf(round);
  return saved && isOnScreen && <KnowledgeSourcesSlot interviewId={interviewId} {...saved} />;
}
