/*
 * Shows the published suggestions with a filter by category. The list is fetched once per showing
 * through the shared loader, and the filter then works on the items in memory, so changing it
 * sends no request. The loading function lives outside the component because the loader starts
 * again if it is given a different function while still loading.
 */
import { StarFilled } from '@ant-design/icons';
import { useState } from 'react';
import { failureStatus } from '#shared/api/failure-status';
import {
  filterShowcase,
  formatFeedbackDate,
  isOriginal,
  type ShowcaseItem,
} from '#shared/feedback/records';
import {
  type AdoptionStage,
  SHOWCASE_FILTER_LABELS,
  SHOWCASE_STAGE_LABELS,
  type ShowcaseFilter,
} from '#shared/feedback/vocabulary';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { pageClock } from '../../frame/time/page-clock';
import { Chips } from '../../frame/widgets/chips';
import { Note } from '../../frame/widgets/note';
import { Tag } from '../../frame/widgets/tag';
import type { Tone } from '../../frame/widgets/tone';
import { choicesOf } from '../choices';
import { Loaded, Nothing } from './loaded';

const STAGE_TONES: Readonly<Record<AdoptionStage, Tone>> = {
  ADOPTED: 'neutral',
  IN_PROGRESS: 'info',
  SHIPPED: 'success',
};

/**
 * Just this one filter gets an icon of its own.
 */
const FILTER_ICONS = { ORIGINAL: <StarFilled style={{ color: 'var(--qv-gold)' }} /> };

/** A server that has published nothing yet may not know the address. */
const loadShowcase = (): Promise<ShowcaseItem[]> =>
  api.getFeedbackShowcase().catch((error: unknown) => {
    // Not found becomes an empty list, so the reader sees the empty message. Other failures are
    // thrown on and end in the loader's error card with its retry.
    if (failureStatus(error) === 404) return [];
    throw error;
  });

export function ShowcasePanel() {
  return (
    <Loaded load={loadShowcase} failure="feedback.public.loadFailed">
      {(items) => <ShowcaseList items={items} />}
    </Loaded>
  );
}

function ShowcaseList({ items }: { items: ShowcaseItem[] }) {
  const [filter, setFilter] = useState<ShowcaseFilter>('ALL');
  // Two kinds of empty are told apart below. With no items at all the general message and its hint
  // appear; with, say, five items of which the filter keeps none, the reader is told that this
  // category is empty.
  const shown = filterShowcase(items, filter);
  return (
    <div className="qv-feedback-stack">
      <p className="qv-feedback-text">{t('feedback.public.intro')}</p>
      <Chips
        aria-label={t('feedback.public.filter')}
        options={choicesOf(SHOWCASE_FILTER_LABELS, FILTER_ICONS)}
        value={filter}
        onChange={setFilter}
      />
      {items.length === 0 && (
        <Nothing title="feedback.public.empty" hint="feedback.public.emptyHint" />
      )}
      {items.length > 0 && shown.length === 0 && <Nothing title="feedback.public.emptyCategory" />}
      {shown.map((item) => (
        <ShowcaseCard key={item.id} item={item} />
      ))}
      <Note>{t('feedback.public.anonymous')}</Note>
    </div>
  );
}

function ShowcaseCard({ item }: { item: ShowcaseItem }) {
  // The version is shown for the SHIPPED stage alone, so one that is already set at an earlier
  // stage does not appear as released.
  const { stage, shippedVersion } = item;
  // Without a usable date the whole "adopted at" phrase is dropped and the author stands alone.
  const date = formatFeedbackDate(item.adoptedAt, pageClock.now());
  return (
    <article className="qv-feedback-item qv-feedback-suggestion">
      <div className="qv-feedback-head">
        {isOriginal(item) && (
          <b className="qv-feedback-original">
            <StarFilled aria-hidden /> {t('feedback.filter.original')}
          </b>
        )}
        <Tag tone={STAGE_TONES[stage]}>{t(SHOWCASE_STAGE_LABELS[stage])}</Tag>
        {stage === 'SHIPPED' && shippedVersion && (
          <span className="qv-feedback-meta">
            {shippedVersion} {t('feedback.public.shipped')}
          </span>
        )}
      </div>
      <h3>{item.summary}</h3>
      <div className="qv-feedback-head">
        <span className="qv-feedback-meta">
          {item.author}
          {date && t('feedback.public.adoptedAt', { date })}
        </span>
        {item.mine && <b className="qv-feedback-own">{t('feedback.public.mine')}</b>}
      </div>
    </article>
  );
}
