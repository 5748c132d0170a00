import { App, Button } from 'antd';
import { useEffect, useState } from 'react';
import { t } from '#shared/text/i18n';
import { onMac } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { Dialog } from '../../frame/widgets/dialog';
import { Note } from '../../frame/widgets/note';
import { followSavesWithReminders } from '../schedule-events';

/** The round's drawer opens at the same moment, and this question comes first. */
const ABOVE_THE_DRAWER = 1050;

/** Reminders need the application to run. Asks once whether it may start with the computer. */
export function AutoLaunchPrompt({ onExport }: { onExport: () => void }) {
  const { message } = App.useApp();
  const launches = usePreferencesStore(({ app }) => app.autoLaunch);
  const update = usePreferencesStore((preferences) => preferences.update);
  const [isRequested, setRequested] = useState(false);

  useEffect(
    () =>
      followSavesWithReminders(() => {
        const { app, reminders } = usePreferencesStore.getState();
        if (reminders.enabled && !reminders.autoLaunchAsked && !app.autoLaunch) setRequested(true);
      }),
    [],
  );

  function answer(choice: 'launch' | 'export' | 'no'): void {
    setRequested(false);
    const app = choice === 'launch' && { app: { autoLaunch: true } };
    void update({ reminders: { autoLaunchAsked: true }, ...app });
    if (choice === 'launch') message.success(t('schedule.host.autoLaunchOn'));
    if (choice === 'export') onExport();
  }

  const why = onMac() ? 'autoLaunchDescMac' : 'autoLaunchDesc';
  return (
    <Dialog
      open={isRequested && !launches}
      width={460}
      zIndex={ABOVE_THE_DRAWER}
      title={t('schedule.host.autoLaunchTitle')}
      onClose={() => answer('no')}
      footNote={
        <Button type="link" onClick={() => answer('export')}>
          {t('schedule.host.exportCalendar')}
        </Button>
      }
      footer={
        <>
          <Button onClick={() => answer('no')}>{t('schedule.host.notNow')}</Button>
          <Button type="primary" onClick={() => answer('launch')}>
            {t('schedule.host.autoLaunch')}
          </Button>
        </>
      }
    >
      <p style={{ margin: '0 0 12px' }}>{t(`schedule.host.${why}`)}</p>
      <Note>{t('schedule.host.autoLaunchOnce')}</Note>
    </Dialog>
  );
}
