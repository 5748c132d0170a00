/*
 * Shows the knowledge bases as checkboxes over a selection that the parent holds as a list of ids.
 * `useKnowledgeSelection` boils the query's data, error and fetching state down to a few flags,
 * and the section derives from them what to show and which boxes can be ticked. Each tick or
 * removal hands the parent a whole new list. A chosen base that has become unusable or has
 * vanished stays in the selection until the user takes it out, with a remark that says so.
 */
import { LoadingOutlined, ReloadOutlined } from '@ant-design/icons';
import { useQuery } from '@tanstack/react-query';
import { Button, Checkbox, Tooltip } from 'antd';
import { useNavigate } from 'react-router-dom';
import {
  knowledgeEntryVisible,
  knowledgeProbeFromCaps,
  knowledgeProbeFromError,
} from '#shared/knowledge/probe';
import {
  isSelectionOpen,
  isUsableBase,
  MAX_SELECTED_BASES,
  type SelectionPreviewBase,
} from '#shared/knowledge/selection';
import { t } from '#shared/text/i18n';
import { Note } from '../../frame/widgets/note';
import { knowledgeOfferQuery } from './knowledge-offer';
import './form.css';

interface KnowledgeSelectionSectionProps {
  /** In the order in which they were chosen. */
  value: readonly string[];
  /**
   * Gets the complete new selection, not the difference; an empty list clears it.
   */
  onChange(baseIds: string[]): void;
  disabled: boolean;
}

/** Chooses the knowledge bases that one interview or practice may draw on. */
export function KnowledgeSelectionSection({
  value,
  onChange,
  disabled,
}: KnowledgeSelectionSectionProps) {
  const navigate = useNavigate();
  const { isOffered, bases, loading, failed, available, refresh } = useKnowledgeSelection();
  // With something chosen the section stays even when the service isn't offered. Otherwise the
  // form would hold ids that the user can neither see nor clear.
  if (!isOffered && value.length === 0) return null;

  // Governs adding alone. At the limit, or while a read is running, unticked boxes lock, but
  // ticked ones can still be unticked.
  const takesMore = available && !loading && value.length < MAX_SELECTED_BASES;
  // Held back while loading, when the list may be about to change. If no read has ever succeeded,
  // `bases` is undefined and every chosen id counts as missing once loading ends.
  const lacksChosen = !loading && value.some((id) => !bases?.some((base) => base.id === id));
  const refreshLabel = t('interview.knowledge.refresh');
  return (
    <section className="qv-knowledge-pick" aria-label={t('interview.knowledge.label')}>
      <div className="qv-knowledge-pick-head">
        <strong>{t('interview.knowledge.title')}</strong>
        {loading && (
          <LoadingOutlined role="status" aria-label={t('interview.knowledge.loadingLabel')} />
        )}
        <Tooltip title={refreshLabel}>
          <Button
            type="text"
            size="small"
            aria-label={refreshLabel}
            icon={<ReloadOutlined aria-hidden />}
            disabled={disabled || loading}
            onClick={refresh}
          />
        </Tooltip>
        <Button type="link" size="small" disabled={disabled} onClick={() => navigate('/knowledge')}>
          {t('interview.knowledge.manage')}
        </Button>
      </div>
      <Note>{t('interview.knowledge.desc')}</Note>
      {failed && <Warning>{t('interview.knowledge.loadFailed')}</Warning>}
      {bases && !available && !failed && <p>{t('interview.knowledge.unavailable')}</p>}
      {bases?.length === 0 && <p>{t('interview.knowledge.empty')}</p>}
      {bases?.map((base) => {
        // A new id goes to the end, which keeps the order of choosing: from a, b, unticking a
        // leaves b, and ticking it again gives b, a.
        const isChosen = value.includes(base.id);
        // Doesn't affect the tick itself. A chosen base that fails this check keeps its box
        // enabled, so that it can be removed, and gets the remark about an invalid selection
        // behind its state.
        const isUsable = available && isUsableBase(base);
        return (
          <Checkbox
            key={base.id}
            checked={isChosen}
            disabled={disabled || !(isChosen || (isUsable && takesMore))}
            onChange={() =>
              onChange(isChosen ? value.filter((id) => id !== base.id) : [...value, base.id])
            }
          >
            {base.name}
            <small>
              {' — '}
              {stateText(base)}
              {isChosen && !isUsable && t('interview.knowledge.selectionInvalid')}
            </small>
          </Checkbox>
        );
      })}
      {lacksChosen && <Warning>{t('interview.knowledge.selectionMissing')}</Warning>}
      {value.length > 0 && (
        <Button size="small" disabled={disabled} onClick={() => onChange([])}>
          {t('interview.knowledge.clear')}
        </Button>
      )}
      <Note>{t('interview.knowledge.snapshotNote')}</Note>
    </section>
  );
}

/** After a read that failed, the bases of the one before stay listed, and none can be chosen. */
function useKnowledgeSelection() {
  const { data, error, isFetching, refetch } = useQuery(knowledgeOfferQuery);
  // The error of the last read can linger while the next one runs. Leaving that time out lets the
  // spinner replace the warning after a press on refresh.
  const failed = error !== null && !isFetching;
  // The error is looked at first, because data from an earlier success can still be there beside
  // it. Before the first reply there is neither, `probe` is undefined, and the section counts as
  // offered, so it appears with its spinner.
  const probe = error ? knowledgeProbeFromError(error) : data && knowledgeProbeFromCaps(data.caps);
  // Undefined without data, hence the comparison with `true` below. Both the capability flag and
  // the check of the preview must agree before a base can be added.
  const isOpen = data?.caps.generationAdmissionEnabled && isSelectionOpen(data.caps, data.preview);
  return {
    isOffered: !probe || knowledgeEntryVisible(probe),
    bases: data?.preview.bases,
    loading: isFetching,
    failed,
    available: isOpen === true && !failed,
    refresh: () => void refetch(),
  };
}

function Warning({ children }: { children: string }) {
  return (
    <Note role="alert" tone="warning">
      {children}
    </Note>
  );
}

/**
 * Three states have words of their own; any other one is described by its counts of ready and
 * excluded documents.
 */
function stateText({ state, readyDocuments, excludedDocuments }: SelectionPreviewBase): string {
  if (state === 'DISABLED') return t('interview.knowledge.disabled');
  if (state === 'ROUTE_UNAVAILABLE') return t('interview.knowledge.searchUnavailable');
  if (state === 'EMPTY') return t('interview.knowledge.noDocs');
  return t('interview.knowledge.docCounts', { ready: readyDocuments, excluded: excludedDocuments });
}
