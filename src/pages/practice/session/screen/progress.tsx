/*
 * Shows how far the session has come, as a strip of segments and as a full list of questions. Both
 * views build the same progress record from the run state and leave it to shared functions to turn
 * it into items, so they can't disagree about the count or the current question.
 */
import { CheckCircleFilled } from '@ant-design/icons';
import {
  type Progress,
  progressCaption,
  progressSegments,
  questionListItems,
} from '#shared/practice/session-view';
import { t } from '#shared/text/i18n';
import { useRunState } from '../run';

/**
 * The object is new on each render, so it is of no use as an effect or memo dependency. Without a
 * session the total is 0.
 */
function useProgress(): Progress {
  return {
    answered: useRunState((state) => state.answered),
    current: useRunState((state) => state.flow.turn),
    total: useRunState((state) => state.session?.questionCount ?? 0),
  };
}

export function ProgressStrip() {
  const progress = useProgress();
  // Stands after the hook, whose calls must be the same on each render.
  if (progress.total <= 0) return null;
  // No current turn counts as 0, so the suffix appears on the current segment only, from its first
  // follow-up on.
  const followUpIndex = progress.current?.followUpIndex ?? 0;
  return (
    <nav className="qv-session-progress" aria-label={progressCaption(progress)}>
      {progressSegments(progress).map(({ index, status, label }) => (
        <span key={index} data-status={status}>
          {label}
          {status === 'current' &&
            followUpIndex > 0 &&
            t('practice.session.followSuffix', { followUpIndex })}
        </span>
      ))}
    </nav>
  );
}

/**
 * Unlike the strip, the list has no check for a total of 0 and keeps its heading and hint on the
 * page.
 */
export function QuestionList() {
  const items = questionListItems(useProgress());
  return (
    <aside className="qv-card qv-session-questions" aria-label={t('practice.session.questions')}>
      <h2 className="qv-card-title">{t('practice.session.questions')}</h2>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a long list scrolls, also by keyboard */}
      <ol tabIndex={0}>
        {items.map(({ index, status, title, note }) => (
          <li key={index} data-status={status} aria-current={status === 'current' && 'step'}>
            {status === 'done' ? (
              <CheckCircleFilled aria-hidden />
            ) : (
              <span className="qv-session-mark" />
            )}
            <div>
              <div>{title}</div>
              <small>{note}</small>
            </div>
          </li>
        ))}
      </ol>
      <p>
        <strong>{t('practice.session.noAnswerHint')}</strong>
        {t('practice.session.noAnswerHintDesc')}
      </p>
    </aside>
  );
}
