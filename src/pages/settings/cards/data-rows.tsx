import { App, Button } from 'antd';
import { useId, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { PRIVACY_URL, TERMS_URL } from '#shared/deployment-settings';
import { type TextKey, t } from '#shared/text/i18n';
import { useFeedbackEntry } from '../../feedback/index';
import { tryCore } from '../../frame/bridge';
import { useAuthStore } from '../../frame/session/auth-store';
import { ConfirmDialog } from '../../frame/widgets/dialog';
import { List } from '../../frame/widgets/list';
import { SettingRow } from '../../frame/widgets/setting-row';
import { AccountExportSectionGate, useInterviewListExport } from '../../history/index';

export function DataRows() {
  const navigate = useNavigate();
  const feedback = useFeedbackEntry();
  const exportInterviewList = useInterviewListExport();
  return (
    <List>
      <ClearCacheRow />
      <ActionRow
        title="settings.page.exportList"
        action="settings.page.exportJson"
        onClick={exportInterviewList}
      />
      <li className="qv-row qv-setting-row qv-settings-export">
        <AccountExportSectionGate />
      </li>
      <ActionRow
        title="settings.page.feedback"
        action="settings.page.go"
        onClick={() =>
          feedback.enabled ? feedback.open({ source: 'settings' }) : navigate('/feedback')
        }
      />
      <ActionRow
        title="settings.about.terms"
        action="settings.page.view"
        onClick={() => tryCore('app:open-link', TERMS_URL)}
      />
      <ActionRow
        title="settings.about.privacy"
        action="settings.page.view"
        onClick={() => tryCore('app:open-link', PRIVACY_URL)}
      />
    </List>
  );
}

function ActionRow({
  title,
  action,
  onClick,
}: {
  title: TextKey;
  action: TextKey;
  onClick(): void;
}) {
  const titleId = useId();
  return (
    <SettingRow title={<span id={titleId}>{t(title)}</span>}>
      <Button size="small" aria-describedby={titleId} onClick={() => onClick()}>
        {t(action)}
      </Button>
    </SettingRow>
  );
}

function ClearCacheRow() {
  const { message } = App.useApp();
  const [stage, setStage] = useState<'asking' | 'clearing'>();

  async function clear(): Promise<void> {
    setStage('clearing');
    if (await useAuthStore.getState().clearCache())
      message.success(t('settings.page.cacheCleared'));
    else message.error(t('settings.page.clearFailed'));
    setStage(undefined);
  }

  return (
    <>
      <ActionRow
        title="settings.page.clearCache"
        action="settings.page.clear"
        onClick={() => setStage('asking')}
      />
      <ConfirmDialog
        open={stage !== undefined}
        busy={stage === 'clearing'}
        title={t('settings.page.clearCache')}
        confirmLabel={t('settings.page.clear')}
        onConfirm={clear}
        onCancel={() => setStage(undefined)}
      >
        {t('settings.page.clearCacheConfirm')}
      </ConfirmDialog>
    </>
  );
}
