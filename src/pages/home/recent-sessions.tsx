/*
 * Shows the latest sessions on home, with a link to the full history. RecentSessions draws the
 * frame and decides on the note about scores, then passes everything it got to RecentList, which
 * picks the body by load state. Sessions become HomeRecentRow entries, each opening its own route.
 * The data and the retry come from useHome; nothing is fetched here.
 */
import { Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import type { RecentSession } from '#shared/home/recent';
import { formatScore, scoreTier } from '#shared/interview/score';
import { t } from '#shared/text/i18n';
import { shortDate } from '#shared/time/local-time';
import { usePracticeCapabilities } from '../frame/hooks/use-practice-capabilities';
import { AigcScoreNote } from '../frame/widgets/aigc-notices';
import { Card } from '../frame/widgets/card';
import { EmptyView } from '../frame/widgets/empty-view';
import { List, ListBones, ListRow, RowMark } from '../frame/widgets/list';
import { LoadErrorCard } from '../frame/widgets/load-error-card';
import { Section } from '../frame/widgets/page';
import { Tag } from '../frame/widgets/tag';
import { FirstTag } from './side-cards';
import type { Home } from './use-home';

export function RecentSessions(home: Home) {
  const navigate = useNavigate();
  // The note belongs to scores actually on view, so it waits for a finished load. Comparing with
  // undefined lets a score of 0 count.
  const hasScores =
    home.recentLoad === 'ok' && home.recent.sessions.some(({ score }) => score !== undefined);
  return (
    <Section
      className="qv-home-recent"
      title={t('home.recent.title')}
      note={hasScores && <AigcScoreNote />}
      actions={
        <Button type="link" size="small" onClick={() => navigate('/history')}>
          {t('home.recent.viewAll')}
        </Button>
      }
    >
      <RecentList {...home} />
    </Section>
  );
}

function RecentList({ recentLoad, recent, retryRecent, startPractice }: Home) {
  // Read before the early returns below, since a hook has to run on every render.
  const offersPractice = usePracticeCapabilities().visible;
  // Loading and failure are settled first; otherwise a list that is empty for lack of an answer
  // would look like a visitor without interviews.
  if (recentLoad === 'loading') return <ListBones label={t('home.recent.loading')} />;
  if (recentLoad === 'failed') {
    return <LoadErrorCard compact title={t('home.recent.failed')} onRetry={retryRecent} />;
  }
  // From here on the load is known to be ok.
  if (recent.sessions.length > 0) {
    return (
      <List>
        {recent.sessions.map((session) => (
          <HomeRecentRow key={session.id} {...session} />
        ))}
      </List>
    );
  }
  // Where practice isn't offered the empty list is merely stated; otherwise the card below invites
  // to a first practice.
  if (!offersPractice) return <EmptyView text={t('home.recent.empty')} />;
  return (
    <Card className="qv-home-line" variant="dashed">
      <p className="qv-home-muted">{t('home.recent.emptyPractice')}</p>
      <Button size="small" onClick={startPractice}>
        {t('home.recent.practice')}
      </Button>
    </Card>
  );
}

function HomeRecentRow(session: RecentSession) {
  // The company may be empty: the mark then takes the position as its name, while the title says
  // that no company was given. An empty round gets no tag.
  const { route, company, position, round, startedAt, score } = session;
  const navigate = useNavigate();
  return (
    <ListRow
      lead={<RowMark name={company || position} />}
      title={company || t('home.recent.noCompany')}
      detail={position}
      onOpen={() => navigate(route)}
    >
      {round && <Tag>{round}</Tag>}
      <time className="qv-home-muted">{shortDate(startedAt)}</time>
      <span
        className="qv-home-score"
        data-tier={score === undefined ? undefined : scoreTier(score)}
      >
        <ScoreText {...session} />
      </span>
    </ListRow>
  );
}

/**
 * The missing score is tested first, so a first practice without a score shows dots and not its
 * tag. A score of 0 is formatted like any other.
 */
function ScoreText({ score, isFirstPractice }: RecentSession) {
  if (score === undefined) return '···';
  return isFirstPractice ? <FirstTag /> : t('home.recent.score', { score: formatScore(score) });
}
