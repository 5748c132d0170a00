import { CheckCircleFilled, ExperimentOutlined } from '@ant-design/icons';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Switch } from 'antd';
import { useEffect, useState } from 'react';
import { sendOnce } from '#shared/api/repeat';
import {
  IMPROVE_OFF_NOTICE_MS,
  IMPROVE_POLICY_VERSION,
  IMPROVE_PRIVACY_URL,
  type ImproveServiceState,
} from '#shared/statistics/improve-service';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { useOnline } from '../../frame/hooks/use-online';
import { readAnew } from '../../frame/query/read-anew';
import { pageClock } from '../../frame/time/page-clock';
import { ConfirmDialog } from '../../frame/widgets/dialog';
import { FieldError } from '../../frame/widgets/field';
import { Note } from '../../frame/widgets/note';
import { OutsideLink } from '../../frame/widgets/outside-link';
import { StateRow } from '../../launch/index';

const TERMS = [1, 2, 3, 4] as const;

/** The leave to learn from excerpts of one's interviews. An account that isn't asked sees nothing. */
export function ImproveServiceRow() {
  const isOnline = useOnline();
  const { state, lastChange, change } = useImproveService(isOnline);
  const [isAsking, setAsking] = useState(false);
  if (!state?.available) return null;

  function agree(): void {
    setAsking(false);
    void change(true);
  }

  return (
    <StateRow
      variant="card"
      icon={<ExperimentOutlined aria-hidden />}
      label={t('privacy.improve.title')}
      level={state.enabled ? 'on' : 'off'}
      stateText={t(state.enabled ? 'privacy.state.on' : 'privacy.state.off')}
      description={
        <>
          {t('privacy.improve.desc')}
          {!isOnline && t('privacy.improve.offline')}
          <OutsideLink className="qv-settings-link" href={IMPROVE_PRIVACY_URL}>
            {t('privacy.improve.more')}
          </OutsideLink>
        </>
      }
      control={
        <Switch
          aria-label={t('privacy.improve.title')}
          checked={state.enabled}
          loading={lastChange === 'saving'}
          disabled={!isOnline}
          onChange={(on) => (on ? setAsking(true) : change(false))}
        />
      }
    >
      {lastChange === 'off' && (
        <Note
          className="qv-settings-notice"
          role="status"
          tone="success"
          icon={<CheckCircleFilled />}
        >
          {t('privacy.improve.offNotice')}
        </Note>
      )}
      {lastChange === 'failed' && (
        <div className="qv-settings-notice">
          <FieldError>{t('privacy.improve.failed')}</FieldError>
        </div>
      )}
      <ConfirmDialog
        open={isAsking}
        title={t('privacy.improve.dialogTitle')}
        cancelLabel={t('privacy.improve.dialogCancel')}
        confirmLabel={t('privacy.improve.dialogOk')}
        onCancel={() => setAsking(false)}
        onConfirm={agree}
      >
        <ol className="qv-improve-terms">
          {TERMS.map((number) => (
            <li key={number}>{t(`privacy.improve.dialog${number}`)}</li>
          ))}
        </ol>
        {t('privacy.improve.dialogFoot')}
        <OutsideLink className="qv-settings-link" href={IMPROVE_PRIVACY_URL}>
          {t('privacy.improve.dialogFootLink')}
        </OutsideLink>
      </ConfirmDialog>
    </StateRow>
  );
}

const STATE_KEY = ['account', 'improve-service'];

function useImproveService(isOnline: boolean) {
  const client = useQueryClient();
  const { data: state, refetch } = useQuery({
    queryKey: STATE_KEY,
    queryFn: api.getImproveService,
    staleTime: 0,
  });
  const [lastChange, setLastChange] = useState<'saving' | 'off' | 'failed'>();
  const isUnread = state === undefined;

  useEffect(() => {
    if (isOnline && isUnread) void refetch();
  }, [isOnline, isUnread, refetch]);

  useEffect(() => {
    if (lastChange !== 'off') return;
    const timer = pageClock.setTimeout(() => setLastChange(undefined), IMPROVE_OFF_NOTICE_MS);
    return () => pageClock.clearTimeout(timer);
  }, [lastChange]);

  async function change(on: boolean): Promise<void> {
    setLastChange('saving');
    await client.cancelQueries({ queryKey: STATE_KEY });
    const now = await send(on).catch(() => undefined);
    if (now) client.setQueryData(STATE_KEY, now);
    else void readAnew(client, STATE_KEY);
    if (now?.enabled !== on) setLastChange('failed');
    else setLastChange(on ? undefined : 'off');
  }
  return { state, lastChange, change };
}

/** Gives the state after the change. A lost reply may have said yes, so then the server is asked. */
function send(on: boolean): Promise<ImproveServiceState> {
  return sendOnce(
    pageClock,
    () => (on ? api.enableImproveService(IMPROVE_POLICY_VERSION) : api.disableImproveService()),
    api.getImproveService,
  );
}
