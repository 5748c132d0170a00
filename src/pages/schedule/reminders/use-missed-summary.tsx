import { App, Button } from 'antd';
import { useEffect, useEffectEvent, useRef } from 'react';
import type { SchedulePanelIntent } from '#shared/schedule/intent';
import type { ReminderSummaryItem } from '#shared/schedule/reminder-card';
import { t } from '#shared/text/i18n';
import { every } from '#shared/time/clock';
import { MINUTE_MS, sameDay } from '#shared/time/local-time';
import { core, tryCore } from '../../frame/bridge';
import { useOnWindowFocus } from '../../frame/hooks/use-on-window-focus';
import { useAuthStore } from '../../frame/session/auth-store';
import { pageClock } from '../../frame/time/page-clock';
import { isWindowHidden } from '../../frame/window-visibility';

const NOTICE_KEY = 'qv-schedule-summary';
const LINES_MAX = 3;

/** By then the core has had its first look at what fell due while it was closed. */
const FIRST_TAKE_MS = 4000;

const signedInId = (): string | undefined => useAuthStore.getState().user?.id;

/**
 * Says in one notice which reminders were not shown. It stays until it is closed or the user goes, but
 * not over midnight, when its "明天" is today.
 */
export function useMissedSummary(
  ownerId: string,
  open: (intent: SchedulePanelIntent) => void,
): void {
  const { notification } = App.useApp();
  const openedMs = useRef(0);

  function closeOld(): void {
    if (!sameDay(openedMs.current, pageClock.now())) notification.destroy(NOTICE_KEY);
  }

  async function take(): Promise<void> {
    closeOld();
    const summary = await tryCore('reminder:take-summary');
    const first = summary?.items[0];
    if (!first || signedInId() !== ownerId) return;
    const view = (): void => {
      notification.destroy(NOTICE_KEY);
      open({ openScheduleId: first.scheduleId });
    };
    const title = summary.reason === 'quiet' ? 'missedDuring' : 'missed';
    openedMs.current = pageClock.now();
    notification.open({
      key: NOTICE_KEY,
      placement: 'topRight',
      duration: false,
      // Below the title bar, whose buttons it would cover.
      style: { marginTop: 'var(--qv-title-bar-height)' },
      title: t(`schedule.host.${title}`, { n: summary.items.length }),
      description: <Lines items={summary.items} />,
      actions: (
        <Button size="small" onClick={view}>
          {t('schedule.host.view')}
        </Button>
      ),
    });
  }

  const onOccasion = useEffectEvent(() => {
    // The core gives it out once. Whoever comes to this window later gets it then.
    if (!isWindowHidden() && document.hasFocus()) void take();
  });
  const onMinute = useEffectEvent(closeOld);
  useOnWindowFocus(take);
  useEffect(() => {
    const timer = pageClock.setTimeout(() => onOccasion(), FIRST_TAKE_MS);
    const endListening = core().on('reminder:summary', () => onOccasion());
    const endMinutes = every(pageClock, MINUTE_MS, () => onMinute());
    return () => {
      endMinutes();
      pageClock.clearTimeout(timer);
      endListening();
      notification.destroy(NOTICE_KEY);
    };
  }, [notification]);
}

function Lines({ items }: { items: readonly ReminderSummaryItem[] }) {
  const more = items.length - LINES_MAX;
  return (
    <>
      {items.slice(0, LINES_MAX).map(({ scheduleId, when, title, modeLine }) => (
        <div key={scheduleId}>{`${when} ${title}${modeLine && `（${modeLine}）`}`}</div>
      ))}
      {more > 0 && <div>{t('schedule.host.more', { n: more })}</div>}
    </>
  );
}
