/*
 * Asks whether an interview or practice has helped, and sends the verdict. The outer card decides
 * whether asking is possible at all, `OfferedRating` chooses between question, thanks and nothing
 * by what `useRating` gives, and `RatingQuestion` holds the complaint being written. That
 * complaint is also kept in the form memory under the interview's id, so that it can come back in
 * a later card, until `forget` is called.
 */
import { DislikeOutlined, LikeOutlined } from '@ant-design/icons';
import { Button, Input } from 'antd';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { InterviewMode } from '#shared/api/interview';
import { RATING_COMMENT_MAX, shouldShowRating } from '#shared/feedback/rating';
import { t } from '#shared/text/i18n';
import {
  useFeedbackCapabilities,
  useFeedbackDrawerStore,
  useFeedbackEntry,
} from '../../feedback/index';
import { usePrefersReducedMotion } from '../../frame/hooks/use-reduced-motion';
import { type FormName, useKeptForm, useRecalledForm } from '../../frame/session/form-memory';
import { PerSignIn } from '../../frame/session/per-sign-in';
import { useUpdateStore } from '../../frame/stores/update-store';
import { Card } from '../../frame/widgets/card';
import { ChipToggles } from '../../frame/widgets/chips';
import { Thanks } from './thanks';
import { useRating, type Verdict } from './use-rating';
import './cards.css';

/** The reasons go to the server as they stand here, so they are in no catalogue. */
const KINDS = {
  LIVE: {
    question: 'feedback.rating.liveQuestion',
    up: 'feedback.rating.good',
    down: 'feedback.rating.bad',
    reasons: ['识别不准', '提示太慢', '回答不贴题', '操作不方便', '其他'],
    module: 'interview',
  },
  PRACTICE: {
    question: 'feedback.rating.reviewQuestion',
    up: 'feedback.rating.helpful',
    down: 'feedback.rating.unhelpful',
    reasons: ['点评不准', '建议太空泛', '题目不像真面试', '生成太慢', '其他'],
    module: 'review',
  },
} as const;

interface InterviewRatingCardProps {
  /** Names an interview or a practice. */
  interviewId: string;
  kind: InterviewMode;
}

/** Asks once for each interview or practice whether it has helped. */
export function InterviewRatingCard(props: InterviewRatingCardProps) {
  const { satisfaction } = useFeedbackCapabilities();
  const interviewActive = useUpdateStore((store) => store.interviewActive);
  // Checked out here so that `useRating` isn't even called when there is nothing to ask. An
  // interview that starts while the card is shown takes it away.
  if (!satisfaction || !props.interviewId || interviewActive) return null;
  return (
    <PerSignIn subject={props.interviewId}>
      <OfferedRating {...props} />
    </PerSignIn>
  );
}

function OfferedRating({ interviewId, kind }: InterviewRatingCardProps) {
  const { serverState: state, answered, busy, give } = useRating(interviewId);
  const streak = useFeedbackDrawerStore((store) => store.ratingStreak);
  // An answer other than `'thanks'` renders nothing, so a dismissal needn't be thanked for.
  if (answered) return answered === 'thanks' && <RatingThanks kind={kind} />;
  // The two fixed values hold because `InterviewRatingCard` has already checked both.
  const asks = shouldShowRating({ enabled: true, state, streak, interviewActive: false });
  return asks && <RatingQuestion interviewId={interviewId} kind={kind} busy={busy} onGive={give} />;
}

/**
 * What the form memory keeps. `isDown` belongs to it, so a recalled complaint opens with its
 * reasons unfolded.
 */
interface Complaint {
  isDown: boolean;
  reasons: string[];
  comment: string;
}

const NO_COMPLAINT: Complaint = { isDown: false, reasons: [], comment: '' };

interface RatingQuestionProps extends InterviewRatingCardProps {
  busy: boolean;
  /** Gives whether the server has it. */
  onGive(verdict: Verdict): Promise<boolean>;
}

/**
 * Folding the reasons only hides them: reasons and comment stay in `complaint` and are there when
 * it is unfolded again. The thumbs-up and the dismissal are offered only while it is folded.
 */
function RatingQuestion({ interviewId, kind, busy, onGive }: RatingQuestionProps) {
  const texts = KINDS[kind];
  // The id in the name keeps the complaints of different interviews apart.
  const name: FormName<Complaint> = `rating ${interviewId}`;
  const recalled = useRecalledForm(name)?.state;
  // The recalled complaint counts only as the first state; on later renders React ignores it.
  const [complaint, setComplaint] = useState(recalled ?? NO_COMPLAINT);
  const { isDown, reasons, comment } = complaint;
  // A comment of nothing but spaces counts as none, here as in `sendDown`.
  const isWritten = comment.trim() !== '';
  // Only a written comment outlives the page and counts as unsaved. Chosen reasons alone are still
  // handed to the form memory, which brings them back after an expired login.
  const forget = useKeptForm(name, complaint, {
    outlivesPage: isWritten,
    holdsUnsaved: isWritten,
    about: `interview ${interviewId} rating ${interviewId}`,
  });
  // Builds on the state before it, so that two patches ahead of one render both take effect and
  // neither resets the other's fields.
  const change = (patch: Partial<Complaint>): void =>
    setComplaint((before) => ({ ...before, ...patch }));
  const card = useRef<HTMLDivElement>(null);
  const isStill = usePrefersReducedMotion();

  /** The card stands at the end of its page, where the reasons would open below the window's edge. */
  function toggleReasons(): void {
    // Without `flushSync` the reasons would not be in the page yet when the next line scrolls, and
    // the card would be measured at its folded height.
    flushSync(() => change({ isDown: !isDown }));
    // `nearest` scrolls no further than needed, and not at all when the whole card is in view.
    card.current?.scrollIntoView({ block: 'nearest', behavior: isStill ? 'instant' : 'smooth' });
  }

  /** Whichever it is, it takes the place of a complaint that was begun: a dismissal also where it fails. */
  async function give(verdict: Verdict): Promise<void> {
    // False when the server doesn't have the verdict. After a failed thumbs-down the complaint
    // therefore stays in the form and can be sent again.
    const isDone = await onGive(verdict);
    if (isDone || verdict.rating === 'DISMISSED') forget();
  }

  // Keeps a second verdict from being pressed while one is on its way. The comment field is made
  // read-only instead, so its text stays readable.
  const small = { size: 'small', disabled: busy } as const;
  function sendDown(): void {
    const words = comment.trim();
    // A blank comment is left out of the verdict altogether: spreading the empty string adds no
    // field. Reasons go along even when none is chosen, as an empty list.
    void give({ rating: 'DOWN', reasons, ...(words && { comment: words }) });
  }

  return (
    <Card ref={card} className="qv-rating" role="region" aria-label={t('feedback.rating.label')}>
      <div className="qv-rating-row">
        <strong>{t(texts.question)}</strong>
        {!isDown && (
          <Button
            {...small}
            icon={<LikeOutlined aria-hidden />}
            onClick={() => give({ rating: 'UP' })}
          >
            {t(texts.up)}
          </Button>
        )}
        <Button
          {...small}
          icon={<DislikeOutlined aria-hidden />}
          aria-pressed={isDown}
          aria-expanded={isDown}
          onClick={toggleReasons}
        >
          {t(texts.down)}
        </Button>
        {!isDown && (
          <Button {...small} type="text" onClick={() => give({ rating: 'DISMISSED' })}>
            {t('feedback.rating.never')}
          </Button>
        )}
      </div>
      {isDown && (
        <>
          <p>{t('feedback.rating.reasons')}</p>
          <ChipToggles<string>
            aria-label={t('feedback.rating.reasonsLabel')}
            options={texts.reasons.map((value) => ({ value, label: value }))}
            value={reasons}
            onChange={(chosen) => change({ reasons: chosen })}
          />
          <div className="qv-rating-row">
            <Input
              aria-label={t('feedback.rating.commentLabel')}
              placeholder={t('feedback.rating.commentPlaceholder', { n: RATING_COMMENT_MAX })}
              value={comment}
              maxLength={RATING_COMMENT_MAX}
              readOnly={busy}
              onChange={({ target }) => change({ comment: target.value })}
            />
            <Button type="primary" disabled={busy} onClick={sendDown}>
              {t('feedback.rating.submit')}
            </Button>
          </div>
        </>
      )}
    </Card>
  );
}

/**
 * Thanks for either verdict and, where the feedback entry is enabled, offers to write more. The
 * drawer opens on the module that belongs to the kind: `interview` for `LIVE`, `review` for
 * `PRACTICE`.
 */
function RatingThanks({ kind }: { kind: InterviewMode }) {
  const feedback = useFeedbackEntry();
  const write = (): void => feedback.open({ source: 'rating', module: KINDS[kind].module });
  return (
    <Thanks>
      {t('feedback.rating.thanks')}
      {feedback.enabled && (
        <>
          {t('feedback.rating.more')}
          <Button type="link" size="small" onClick={write}>
            {t('feedback.rating.write')}
          </Button>
        </>
      )}
    </Thanks>
  );
}
