/*
 * Provides the small cards beside the main one: how many resumes and interviews there are, and the
 * latest review. Both take their facts from the home model and hold no state. Figures pass through
 * onceLoaded, so that a count isn't shown before its data is there. FirstTag is shared with the
 * list of recent sessions.
 */
import { RightOutlined } from '@ant-design/icons';
import { Link } from 'react-router-dom';
import type { RecentSession } from '#shared/home/recent';
import { formatScore } from '#shared/interview/score';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { shortDate } from '#shared/time/local-time';
import { AigcScoreNote } from '../frame/widgets/aigc-notices';
import { Card } from '../frame/widgets/card';
import { Note } from '../frame/widgets/note';
import { Tag } from '../frame/widgets/tag';
import type { HomeModel, Load } from './home-model';
import { Phrases } from './phrases';

/**
 * The two figures load independently, so one may show a dash or a failure while the other is
 * ready. A resume being parsed outranks the count, whatever the load state.
 */
export function ProgressCard({
  resumesLoad,
  ownResumes,
  checklist,
  recentLoad,
  recent,
}: HomeModel) {
  // Counts the visitor's own resumes; zero gets a sentence of its own.
  const n = ownResumes.length;
  const resumes = n > 0 ? t('home.progress.resumeCount', { n }) : t('home.progress.resumeNone');
  return (
    <Card className="qv-home-progress" title={t('home.progress.title')}>
      <dl>
        <dt>{t('home.progress.resume')}</dt>
        <dd>
          {checklist?.isParsing ? (
            <Tag tone="info">{t('resume.status.parsing')}</Tag>
          ) : (
            onceLoaded(resumesLoad, resumes)
          )}
        </dd>
        <dt>{t('home.progress.history')}</dt>
        <dd>
          {onceLoaded(
            recentLoad,
            t('home.progress.historyCount', { interviewTotal: recent.total }),
          )}
        </dd>
      </dl>
    </Card>
  );
}

export function ReviewCard({ latest, checklist }: HomeModel) {
  // A latest session without a score is no review yet and falls through. The score is passed again
  // after the spread because the check narrows the property, not the type of the whole object.
  if (latest?.score !== undefined) return <LatestReview {...latest} score={latest.score} />;
  // No score and no checklist leaves nothing to say, so the card is dropped.
  if (!checklist) return null;
  return (
    <Card className="qv-home-review" title={t('home.checklist.noReviewTitle')}>
      <p className="qv-home-muted">{t('home.checklist.noReviewDesc')}</p>
      <Note>{t('home.checklist.noReviewHint')}</Note>
    </Card>
  );
}

function LatestReview(session: RecentSession & { score: number }) {
  // A questionCount of 0 is treated like a missing one. The conditional yields null there, since
  // React would print a bare 0.
  const { route, startedAt, company, position, round, score, questionCount } = session;
  return (
    <Link className="qv-home-link" to={route}>
      <Card
        className="qv-home-review"
        title={t('home.latestReview')}
        extra={<RightOutlined aria-hidden />}
      >
        <p className="qv-home-muted">
          <Phrases>{joinPresent([shortDate(startedAt), company, position, round])}</Phrases>
        </p>
        <p>
          {session.isFirstPractice ? (
            <FirstTag />
          ) : (
            <strong>{t('home.overallScore', { score: formatScore(score) })}</strong>
          )}
          {questionCount ? t('home.questionCount', { qaRecords: questionCount }) : null}
        </p>
        <AigcScoreNote />
      </Card>
    </Link>
  );
}

/** Stands where a score would: a first practice is there to be done, not to be judged. */
export function FirstTag() {
  return <Tag tone="info">{t('practice.report.firstTag')}</Tag>;
}

/**
 * The text is built by the caller in either case. While loading, useHome supplies a total of 0,
 * which would read as "no interviews" without this guard.
 */
function onceLoaded(load: Load, text: string): string {
  if (load === 'loading') return '—';
  return load === 'failed' ? t('home.loadFailed') : text;
}
