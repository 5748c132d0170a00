/*
 * Shows the session's title, its running time and the button that ends it, with an idle reminder
 * below when the state asks for one. Both end buttons only set a local flag; the dialog that this
 * opens deals with the ending itself. The timer is a component of its own, so its ticks render the
 * capsule again and not the whole header.
 */
import { ClockCircleOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useState } from 'react';
import { practiceSubject } from '#shared/practice/config';
import { isOver } from '#shared/practice/flow';
import { practiceClock } from '#shared/practice/session-view';
import { t } from '#shared/text/i18n';
import { useNow } from '../../../frame/hooks/use-now';
import { PageHeader } from '../../../frame/widgets/page';
import { markActivity } from '../activity';
import { isUnderWay, useRun, useRunState } from '../run';
import { EndDialog } from './end-dialogs';
import { PracticeStatusBar } from './status-bar';

export function SessionHeader() {
  const run = useRun();
  const session = useRunState((state) => state.session);
  // Used twice: it disables the button in the header and takes an open dialog away once the
  // session is no longer under way.
  const canEnd = useRunState(isUnderWay);
  const isEnding = useRunState(({ flow }) => flow.phase === 'closing');
  const reminds = useRunState((state) => state.idleReminder);
  const [asksToEnd, setAsksToEnd] = useState(false);
  const requestEnd = (): void => setAsksToEnd(true);

  return (
    <>
      <PageHeader
        eyebrow={t('practice.session.activeTitle')}
        title={(session && practiceSubject(session)) || t('practice.title')}
        actions={
          <>
            {session && <TimerCapsule startedAt={session.startedAt} />}
            <Button type="text" danger disabled={!canEnd} loading={isEnding} onClick={requestEnd}>
              {t('practice.session.end')}
            </Button>
          </>
        }
      />
      {reminds && (
        <PracticeStatusBar
          kind="idle"
          text={t('practice.session.idleTitle')}
          detail={t('practice.session.idleDesc')}
        >
          <Button type="primary" size="small" onClick={() => markActivity(run)}>
            {t('practice.session.continue')}
          </Button>
          <Button size="small" onClick={requestEnd}>
            {t('practice.session.end')}
          </Button>
        </PracticeStatusBar>
      )}
      {asksToEnd && canEnd && <EndDialog onClose={() => setAsksToEnd(false)} />}
    </>
  );
}

function TimerCapsule({ startedAt }: { startedAt: string }) {
  const nowMs = useNow(1000);
  const hasStopped = useRunState(({ flow }) => isOver(flow));
  const [endedAtMs, setEndedAtMs] = useState<number>();
  // Setting state while rendering makes React render again at once. The check for undefined lets
  // it happen a single time; without it this would loop. The time kept is that of the first render
  // that finds the session over, so the display stands still from then on.
  if (hasStopped && endedAtMs === undefined) setEndedAtMs(nowMs);
  // A start at 12:00:00 seen at 12:01:30 gives 90000 ms, hence 90 seconds. A start that can't be
  // parsed gives NaN, which the fallback turns into 0.
  const seconds = ((endedAtMs ?? nowMs) - Date.parse(startedAt)) / 1000 || 0;
  return (
    <span className="qv-session-timer" role="timer" aria-label={t('practice.session.timer')}>
      <ClockCircleOutlined aria-hidden />
      {t('practice.clock.used', { clock: practiceClock(seconds) })}
    </span>
  );
}
