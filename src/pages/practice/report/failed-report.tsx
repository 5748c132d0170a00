/*
 * Stands in for a report that is missing, with the questions the candidate did answer listed
 * below. `note` decides what the first card offers: without it there are buttons to ask again and
 * to go back, with it only its text. No state is kept here; the caller orders the report and says
 * through `regenerating` that this is under way.
 */
import { Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import type { PracticeReportTurn } from '#shared/practice/records';
import { t } from '#shared/text/i18n';
import { Card } from '../../frame/widgets/card';
import { EmptyView } from '../../frame/widgets/empty-view';

interface FailedReportProps {
  turns: readonly PracticeReportTurn[];
  /** Why asking again is no use. */
  note: string | undefined;
  /**
   * While true, the button is disabled and its label changes.
   */
  regenerating: boolean;
  onRegenerate(): void;
}

/** There is no report, but the candidate's own words are all there. */
export function FailedReport({ turns, note, regenerating, onRegenerate }: FailedReportProps) {
  const navigate = useNavigate();
  // Turns with no text or an empty one are left out, and with none left the second card isn't
  // drawn.
  const answered = turns.filter(({ answerText }) => answerText);
  return (
    <>
      <Card>
        <EmptyView title={t('practice.report.failed')} text={note}>
          {!note && (
            <>
              <Button type="primary" disabled={regenerating} onClick={onRegenerate}>
                {t(regenerating ? 'practice.report.regenerating' : 'practice.report.regenerate')}
              </Button>
              <Button onClick={() => navigate('/practice')}>
                {t('practice.report.backToPractice')}
              </Button>
            </>
          )}
        </EmptyView>
      </Card>
      {answered.length > 0 && (
        <Card title={t('practice.report.yourAnswers')} className="qv-report-answers">
          {answered.map(({ id, mainIndex, followUpIndex, question, answerText }) => (
            <p key={id}>
              <strong>
                {followUpIndex > 0
                  ? t('practice.report.turnFollow', { mainIndex, followUpIndex })
                  : t('practice.question', { n: mainIndex })}
                ：{question}
              </strong>
              「{answerText}」
            </p>
          ))}
        </Card>
      )}
    </>
  );
}
