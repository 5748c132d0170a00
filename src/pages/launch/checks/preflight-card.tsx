/*
 * Draws the system checks as a list, each row with a mark, a label and its detail. The state and
 * the work come from the caller: the button in the header runs the server and account checks
 * again, while the button in a row repeats that row alone.
 */
import {
  CheckCircleFilled,
  CloseCircleFilled,
  ExclamationCircleFilled,
  LoadingOutlined,
} from '@ant-design/icons';
import { Button } from 'antd';
import { PREFLIGHT_LABELS, preflightFailAction } from '#shared/launch/preflight-checks';
import { t } from '#shared/text/i18n';
import { Card } from '../../frame/widgets/card';
import type { Preflight } from './use-preflight';

/**
 * The status of a row picks its icon and tone here, so a new status needs an entry before the card
 * can draw it.
 */
const MARKS = {
  checking: { Icon: LoadingOutlined, tone: 'info' },
  pass: { Icon: CheckCircleFilled, tone: 'success' },
  slow: { Icon: ExclamationCircleFilled, tone: 'warning' },
  fail: { Icon: CloseCircleFilled, tone: 'error' },
} as const;

export function PreflightCard({ rows, run }: Preflight) {
  return (
    <Card
      title={t('interview.config.systemCheck')}
      extra={
        <Button type="link" size="small" onClick={() => run('server', 'account')}>
          {t('interview.config.recheck')}
        </Button>
      }
    >
      <ul className="qv-preflight" aria-live="polite">
        {rows.map((row) => {
          // A row without a detail reads as still being checked. The retry button depends on
          // preflightFailAction and not on the tone, so a red row doesn't have to offer one.
          const { Icon, tone } = MARKS[row.status];
          return (
            <li key={row.key} data-tone={tone}>
              <Icon aria-hidden />
              <strong>{t(PREFLIGHT_LABELS[row.key])}</strong>
              <span>
                {row.detail ?? t('interview.config.checking')}
                {preflightFailAction(row) && (
                  <button type="button" className="qv-text-button" onClick={() => run(row.key)}>
                    {t('interview.config.retry')}
                  </button>
                )}
              </span>
            </li>
          );
        })}
      </ul>
    </Card>
  );
}
