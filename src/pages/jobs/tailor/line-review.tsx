/*
 * Shows a version under review as a list of cards, above them what blocks it, and a bar to save or
 * finalize it. The cards draw the review as it is in hand, with the editor still open, while
 * flags, progress and whatever is sent come from its `settled` form. Decisions go to `dispatch`,
 * requests go to `work`, and the one task in `work.busy` decides which buttons wait.
 */
import { App, Button } from 'antd';
import type { ReactNode } from 'react';
import {
  canFinalize,
  hasFinalText,
  lineLabel,
  processedCount,
  rephraseRemaining,
} from '#shared/jobs/tailor';
import {
  flaggedIds,
  isUnsaved,
  type ReviewEvent,
  settled,
  type TailorReview,
} from '#shared/jobs/tailor-review';
import { t } from '#shared/text/i18n';
import { ActionBlockers } from '../../frame/widgets/action-blockers';
import { Banner } from '../../frame/widgets/banner';
import { Panel } from '../drawer/panel';
import { LineCard, type Rephrasing } from './line-card';
import type { VersionWork } from './use-version-work';

export interface VersionViewProps {
  /** What stands above every view of a version. */
  head: ReactNode;
  review: TailorReview;
  work: VersionWork;
  canGenerate: boolean;
  dispatch: (event: ReviewEvent) => void;
}

/** A draft, or a final version that is open again: one card for each proposed change. */
export function LineReview(props: VersionViewProps) {
  const { head, review, work, canGenerate, dispatch } = props;
  const { version, lines, editor } = review;
  const { busy } = work;
  // Settled only for the count: the cards below get the editor from the review in hand, so drawing
  // never closes it.
  const flagged = flaggedIds(settled(review));

  // The order matters. The line being rephrased shows so even if that was the last one allowed,
  // and 'used up' comes before the passing reasons, so that its tooltip stays while other work
  // runs.
  function rephrasingOf(lineId: string): Rephrasing {
    if (busy?.kind === 'rephrase' && busy.lineId === lineId) return 'running';
    // The limit is for the version as a whole, so at 0 the other lines lose their rephrasing too.
    if (rephraseRemaining(lines, version.rephraseLimit) === 0) return 'used up';
    return busy || !canGenerate ? 'not now' : 'possible';
  }

  return (
    <Panel bar={<ReviewBar {...props} />}>
      {head}
      {flagged.size > 0 ? (
        <Banner
          tone="warning"
          role="alert"
          title={t('jobs.tailor.blockedCount', { n: flagged.size })}
        />
      ) : (
        <Banner className="qv-tailor-hint">{t('jobs.tailor.reviewHint')}</Banner>
      )}
      <ul className="qv-tailor-lines">
        {lines.map((line) => (
          <LineCard
            key={line.id}
            line={line}
            label={lineLabel(line, version.parsedData)}
            isFlagged={flagged.has(line.id)}
            editor={editor?.lineId === line.id ? editor : null}
            rephrasing={rephrasingOf(line.id)}
            dispatch={dispatch}
            onRephrase={() => void work.rephrase(review, line.id)}
          />
        ))}
      </ul>
    </Panel>
  );
}

function ReviewBar({ review: inHand, work, dispatch }: VersionViewProps) {
  const { message } = App.useApp();
  const review = settled(inHand);
  const { version, lines, reopened } = review;
  const task = work.busy?.kind;
  // Flagged lines hold up only the finalizing; a draft can be saved with them.
  const isHeldUp = flaggedIds(review).size > 0;
  const progress = {
    done: processedCount(lines),
    total: lines.length,
    left: rephraseRemaining(lines, version.rephraseLimit),
  };

  // An editor that is still there after settling has no usable text, so nothing is sent. Otherwise
  // the same settling is dispatched, to keep the review in hand in step with what goes out. The
  // settled copy is passed on directly, because `dispatch` doesn't change the `review` of this
  // render.
  function send(save: (review: TailorReview) => Promise<void>): void {
    if (review.editor) {
      message.info(t('jobs.tailor.emptyContent'));
      return;
    }
    dispatch({ type: 'settle' });
    void save(review);
  }

  return (
    <>
      {!task && !isHeldUp && !hasFinalText(lines) && (
        <ActionBlockers items={[{ key: 'none', text: t('jobs.tailor.noneAccepted') }]} />
      )}
      <span className="qv-tailor-progress">
        {t('jobs.tailor.progress', progress)}
        {isUnsaved(review) && t('jobs.tailor.unsavedSuffix')}
      </span>
      {reopened && (
        <Button type="text" onClick={() => dispatch({ type: 'discard' })}>
          {t('jobs.tailor.cancelEdit')}
        </Button>
      )}
      <Button
        loading={task === 'save'}
        disabled={task !== undefined && task !== 'save'}
        onClick={() => send(work.saveDraft)}
      >
        {t(task === 'save' ? 'jobs.tailor.saving' : 'jobs.tailor.saveDraft')}
      </Button>
      <Button
        type="primary"
        loading={task === 'finalize'}
        disabled={task ? task !== 'finalize' : isHeldUp || !canFinalize(lines)}
        onClick={() => send(work.finalize)}
      >
        {t(task === 'finalize' ? 'jobs.tailor.finalizing' : 'jobs.tailor.finalize')}
      </Button>
    </>
  );
}
