import { Button } from 'antd';
import { useState } from 'react';
import { useNavigate } from 'react-router-dom';
import type { InterviewRecord } from '#shared/api/interview';
import { statusText } from '#shared/history/record';
import { readScore } from '#shared/interview/score';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { shortDate } from '#shared/time/local-time';
import { AigcBadge } from '../../frame/widgets/aigc-badge';
import { PageHeader } from '../../frame/widgets/page';
import { ScoreRing } from '../../frame/widgets/score';
import { Tag } from '../../frame/widgets/tag';
import { DeleteDialog } from '../delete-dialog';

interface DetailHeaderProps {
  record: InterviewRecord;
  onDelete(): Promise<void>;
}

export function DetailHeader({ record, onDelete }: DetailHeaderProps) {
  const navigate = useNavigate();
  const [isAsking, setAsking] = useState(false);
  const { company, position, round, startedAt, report, qaRecords = [] } = record;
  const score = readScore(report?.overallScore);
  const questions = `${qaRecords.length} ${t('history.detail.questionsUnit')}`;
  return (
    <>
      <PageHeader
        back={{ label: t('history.list.title'), onClick: () => navigate('/history') }}
        title={company || t('history.noCompany')}
        tags={round && <Tag>{round}</Tag>}
        status={joinPresent([position, shortDate(startedAt), statusText(record), questions])}
        actions={
          <>
            {score !== null && (
              <>
                <ScoreRing value={score / 10} outOf={10} />
                <AigcBadge kind="score" />
              </>
            )}
            <Button type="text" danger onClick={() => setAsking(true)}>
              {t('history.delete')}
            </Button>
          </>
        }
      />
      <DeleteDialog
        open={isAsking}
        title={t('history.detail.deleteTitle')}
        onDelete={onDelete}
        onClose={() => setAsking(false)}
      />
    </>
  );
}
