/*
 * Draws the helps around an answer: a tip about answering by voice, a countdown for thinking, a
 * tip on how to answer, and the choice to send a short answer or add to it. Each part picks what
 * it needs from the run's store. What a user has seen or finished is read from localStorage by
 * user id, while what belongs to one question is remembered by turn id in component state.
 */
import { AudioMutedOutlined, BulbOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useEffect, useId, useState } from 'react';
import { THINK_SECONDS, thinkSecondsLeft } from '#shared/practice/answer-coach';
import { isHearing } from '#shared/practice/flow';
import {
  hasFinishedFirstPractice,
  hasSeenPracticeVoiceTip,
  markPracticeVoiceTipSeen,
} from '#shared/practice/stored';
import { t } from '#shared/text/i18n';
import { minutesAndSeconds } from '#shared/time/duration';
import { useNow } from '../../../frame/hooks/use-now';
import { Banner } from '../../../frame/widgets/banner';
import { ProgressBar } from '../../../frame/widgets/meters';
import { submitAnswer } from '../answering';
import { addMore } from '../hearing';
import { isFirstQuestion, thinkingSinceMs, useRun, useRunState } from '../run';

const THINK_REFRESH_MS = 250;

/** Stands through the first turn that a user ever answers by voice. */
export function QuietTip() {
  const run = useRun();
  const turnId = useRunState(({ flow }) => flow.turn?.id);
  const speaks = useRunState(({ flow }) => isHearing(flow) && !flow.preferTyping);
  // Storage is read once, at mount. From then on this state decides, and the effect below writes
  // it back.
  const [isSeen, setSeen] = useState(() => hasSeenPracticeVoiceTip(localStorage, run.userId));
  const [shownOn, setShownOn] = useState<string>();
  // Both lines set state while rendering, and each makes its own condition false, so React settles
  // after one more pass. If voice opens on turn "a", shownOn becomes "a"; when the turn is "b",
  // the tip counts as seen.
  if (!isSeen && speaks && !shownOn && turnId) setShownOn(turnId);
  if (!isSeen && shownOn && shownOn !== turnId) setSeen(true);

  useEffect(() => {
    // Needs shownOn too, so nothing is written again for a user whose tip was already marked at
    // mount. A page closed during that first turn leaves no mark, and the tip comes back.
    if (isSeen && shownOn) markPracticeVoiceTipSeen(localStorage, run.userId);
  }, [isSeen, shownOn, run]);

  function typeFromNowOn(): void {
    // Typing alone only hides the tip, because the turn stays the same. This ends it for good.
    setSeen(true);
    run.dispatch({ type: 'switchToTyping', sticky: true });
  }
  if (isSeen || !speaks) return null;
  return (
    <Banner
      className="qv-session-quiet"
      role="note"
      tone="neutral"
      icon={<AudioMutedOutlined />}
      title={t('practice.session.quietTipTitle')}
      action={
        <>
          <Button size="small" onClick={typeFromNowOn}>
            {t('practice.session.switchToType')}
          </Button>
          <Button size="small" type="text" onClick={() => setSeen(true)}>
            {t('practice.session.gotIt')}
          </Button>
        </>
      }
    >
      {t('practice.session.quietTipDesc')}
    </Banner>
  );
}

export function ThinkingTime() {
  const sinceMs = useRunState(thinkingSinceMs);
  // Compared with undefined because a start at 0 on the stopwatch counts as well. The timer in the
  // countdown runs only while this is mounted.
  return sinceMs !== undefined && <ThinkingCountdown sinceMs={sinceMs} />;
}

function ThinkingCountdown({ sinceMs }: { sinceMs: number }) {
  useNow(THINK_REFRESH_MS);
  // Worked out from the stopwatch at each refresh, so late ticks don't add up. With half of
  // THINK_SECONDS left, the bar stands at 0.5.
  const secondsLeft = thinkSecondsLeft(sinceMs, useRun().stopwatchMs());
  if (secondsLeft === 0) return null;
  return (
    <div className="qv-session-think">
      <p>
        {t('practice.coach.think')}
        <b>{minutesAndSeconds(secondsLeft)}</b>
      </p>
      <ProgressBar fraction={secondsLeft / THINK_SECONDS} height={3} />
    </div>
  );
}

/** Open by itself only for the first question of a user's first practice. */
export function AnswerTip() {
  const { userId } = useRun();
  // The empty string stands for no turn. It differs from the undefined that openedOn starts with;
  // two undefined values would be equal and open the tip.
  const turnId = useRunState(({ flow }) => flow.turn?.id ?? '');
  const isFirst = useRunState(isFirstQuestion);
  const [isNewcomer] = useState(() => !hasFinishedFirstPractice(localStorage, userId));
  // Keeps the turn's id and not a flag, so the next turn closes the tip without a reset.
  const [openedOn, setOpenedOn] = useState<string>();
  return (
    <p className="qv-session-tip">
      {(isNewcomer && isFirst) || openedOn === turnId ? (
        <>
          <BulbOutlined aria-hidden />
          {t('practice.coach.tip')}
        </>
      ) : (
        <Button type="link" size="small" onClick={() => setOpenedOn(turnId)}>
          {t('practice.coach.tipToggle')}
        </Button>
      )}
    </p>
  );
}

/**
 * Adding more has the focus, so Enter doesn't send the short answer by accident. The id ties the
 * description to the alert dialog for screen readers.
 */
export function ShortAnswerPrompt() {
  const run = useRun();
  const textId = useId();
  return (
    <Banner
      role="alertdialog"
      aria-label={t('practice.coach.shortTitle')}
      aria-describedby={textId}
      title={t('practice.coach.shortTitle')}
      action={
        <>
          <Button size="small" onClick={() => submitAnswer(run)}>
            {t('practice.coach.submitAnyway')}
          </Button>
          <Button size="small" type="primary" autoFocus onClick={() => addMore(run)}>
            {t('practice.coach.addMore')}
          </Button>
        </>
      }
    >
      <span id={textId}>{t('practice.coach.shortDesc')}</span>
    </Banner>
  );
}
