/*
 * Fills a board without jobs with buttons for the ways to add one. They all call the same onAdd,
 * so the choice of a way isn't passed on.
 */
import { type TextKey, t } from '#shared/text/i18n';
import { EmptyView } from '../../frame/widgets/empty-view';
import { Note } from '../../frame/widgets/note';

type Way = readonly [title: TextKey, description: TextKey];

/**
 * Stands apart because it is the one way that is left without AI.
 */
const BY_LINK: Way = ['jobs.board.optionLink', 'jobs.board.optionLinkDesc'];
const ALL_WAYS: readonly Way[] = [
  ['jobs.board.optionPaste', 'jobs.board.optionPasteDesc'],
  ['jobs.board.optionImage', 'jobs.board.optionImageDesc'],
  BY_LINK,
];

/**
 * With offersAi there are three buttons, without it one.
 */
export function JobsEmptyState({ offersAi, onAdd }: { offersAi: boolean; onAdd: () => void }) {
  return (
    <EmptyView title={t('jobs.board.emptyTitle')} text={t('jobs.board.emptyDesc')}>
      {(offersAi ? ALL_WAYS : [BY_LINK]).map(([title, description]) => (
        <button key={title} type="button" className="qv-jobs-way" onClick={onAdd}>
          <strong>{t(title)}</strong> <span>{t(description)}</span>
        </button>
      ))}
      <Note className="qv-jobs-promise">{t('jobs.board.noAutoApply')}</Note>
    </EmptyView>
  );
}
