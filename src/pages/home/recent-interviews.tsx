/*
 * Draws the section of recent interviews from what useRecentInterviews returns. The state in shows
 * picks one of four bodies: placeholder rows, an error card with a retry, an empty view or the
 * list. The rows arrive with their texts finished, so Row only places them.
 */
import { t } from '#shared/text/i18n';
import { EmptyView } from '../frame/widgets/empty-view';
import { LoadErrorCard } from '../frame/widgets/load-error-card';
import './recent-interviews.css';
import type { RecentRow } from './recent-interviews-model';
import { useRecentInterviews } from './use-recent-interviews';

export function RecentInterviews() {
  // The note on scores in the header depends on rows, not on shows: one scored row is enough, and
  // a first practice counts too, since its tag is also a score object.
  const { shows, rows, retry } = useRecentInterviews();
  return (
    <section className="qv-recent">
      <header>
        <h2>{t('home.recent.title')}</h2>
        {rows.some(({ score }) => score) && <p>{t('common.aigc.scoreListNote')}</p>}
      </header>
      {shows === 'loading' && <LoadingRows />}
      {shows === 'error' && (
        <LoadErrorCard compact title={t('home.recent.failed')} onRetry={retry} />
      )}
      {shows === 'empty' && <EmptyView text={t('home.recent.empty')} />}
      {shows === 'list' && (
        <ul>
          {rows.map((row) => (
            <Row key={row.id} {...row} />
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * A row without a score shows dots and gets no data-tier attribute, because React leaves out
 * attributes that are undefined. The initial is hidden from screen readers, which read the name
 * beside it.
 */
function Row({ initial, company, position, round, date, score }: RecentRow) {
  return (
    <li>
      <span className="qv-recent-initial" aria-hidden>
        {initial}
      </span>
      <div className="qv-recent-job">
        <strong>{company}</strong>
        <span>{position}</span>
      </div>
      <span className="qv-recent-round">{round}</span>
      <time>{date}</time>
      <span className="qv-recent-score" data-tier={score?.tier}>
        {score?.text ?? '···'}
      </span>
    </li>
  );
}

/** As high as the rows to come, so that nothing jumps. */
function LoadingRows() {
  // The items are empty, so the label on the busy list is what tells a screen reader about the
  // wait.
  return (
    <ul aria-busy aria-label={t('home.recent.loading')}>
      <li />
      <li />
      <li />
    </ul>
  );
}
