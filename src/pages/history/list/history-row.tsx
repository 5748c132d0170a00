/*
 * Draws one record of the history list as a row with a checkbox, tags, date and score. The row
 * keeps no state: ticking is reported to the parent, and opening navigates to the route that
 * historyRecordRoute gives for the record.
 */
import { Checkbox } from 'antd';
import { useNavigate } from 'react-router-dom';
import type { InterviewRecord } from '#shared/api/interview';
import { historyRecordRoute, historyRoundLabel, scoreCell } from '#shared/history/record';
import { t } from '#shared/text/i18n';
import { shortDate } from '#shared/time/local-time';
import { ListRow, RowMark } from '../../frame/widgets/list';
import { scoreTone } from '../../frame/widgets/score';
import { Tag } from '../../frame/widgets/tag';

interface HistoryRowProps {
  record: InterviewRecord;
  isChosen: boolean;
  /**
   * Gets the new state of the box; the tick shows only once the parent passes it back as isChosen.
   */
  onChoose(isChosen: boolean): void;
}

export function HistoryRow({ record, isChosen, onChoose }: HistoryRowProps) {
  const navigate = useNavigate();
  const { company, position, mode, status } = record;
  // An empty company name falls back as well as a missing one. The row's mark falls back to the
  // position instead.
  const name = company || t('history.noCompany');
  const round = historyRoundLabel(record);
  const date = shortDate(record.startedAt);
  // The checkbox has no visible text, so its label joins name, round and date to tell it from
  // those of other rows. The round tag is left out when the label is empty.
  return (
    <ListRow
      lead={
        <>
          <Checkbox
            aria-label={`${name} ${round} ${date}`}
            checked={isChosen}
            onChange={({ target }) => onChoose(target.checked)}
          />
          <RowMark name={company || position} />
        </>
      }
      title={name}
      detail={position}
      chosen={isChosen}
      onOpen={() => navigate(historyRecordRoute(record))}
    >
      {round && <Tag className="qv-history-round">{round}</Tag>}
      {mode === 'PRACTICE' && <Tag tone="info">{t('history.list.practiceTag')}</Tag>}
      {status === 'IN_PROGRESS' && <Tag tone="success">{t('history.status.active')}</Tag>}
      <span className="qv-history-date">{date}</span>
      <span className="qv-history-score">
        <ScoreCell record={record} />
      </span>
    </ListRow>
  );
}

/**
 * The cases follow the kinds that scoreCell returns. There is no default, so a kind added there
 * would render nothing until it gets a case here.
 */
function ScoreCell({ record }: { record: InterviewRecord }) {
  const cell = scoreCell(record);
  switch (cell.kind) {
    case 'score':
      return (
        <Tag tone={scoreTone(cell.score)} className="qv-score-tag">
          {cell.text}
        </Tag>
      );
    case 'first-practice':
      return <Tag tone="info">{t('practice.report.firstTag')}</Tag>;
    case 'review-pending':
      return <Tag tone="warning">{t('history.list.pendingReview')}</Tag>;
    case 'none':
      return <span className="qv-history-no-score">{cell.text}</span>;
  }
}
