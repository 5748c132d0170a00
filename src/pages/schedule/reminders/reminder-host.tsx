import { App } from 'antd';
import { useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router-dom';
import type { SchedulePanelIntent } from '#shared/schedule/intent';
import type { OpenRound } from '#shared/schedule/reminder-card';
import { t } from '#shared/text/i18n';
import { core, tryCore } from '../../frame/bridge';
import { useJobTargetCapabilities } from '../../frame/hooks/use-job-target-capabilities';
import { useSignedInId } from '../../frame/hooks/use-signed-in-id';
import { startFromSchedule, useNotingPagesLeft } from '../start-from-schedule';
import { AutoLaunchPrompt } from './auto-launch-prompt';
import { ScheduleResultDialog } from './result-dialog';
import { useMissedSummary } from './use-missed-summary';
import { useRoundJustHeld } from './use-round-just-held';
import { useSnapshotSync } from './use-snapshot-sync';

/** Joins the schedule to the core's reminders, whichever page the main window shows. */
export function ScheduleReminderHost() {
  const navigate = useNavigate();
  const { message } = App.useApp();
  const ownerId = useSignedInId();
  useNotingPagesLeft();
  const open = (scheduleIntent: SchedulePanelIntent): void =>
    void navigate('/jobs', { state: { scheduleIntent } });

  // Also heard while nobody is signed in: a click must not wait for whoever comes next.
  const openRound = useEffectEvent(({ scheduleId, action }: OpenRound) => {
    if (!ownerId) return;
    if (action === 'checklist' || action === 'open') return open({ openScheduleId: scheduleId });
    const kind = action === 'start' ? 'interview' : 'practice';
    startFromSchedule(scheduleId, kind, navigate, { fromReminder: true }).catch(() =>
      message.error(t('schedule.host.openFailed')),
    );
  });
  useEffect(() => core().on('reminder:open-entry', (request) => openRound(request)), []);

  return ownerId ? <SignedIn key={ownerId} ownerId={ownerId} open={open} /> : null;
}

interface SignedInProps {
  ownerId: string;
  open: (intent: SchedulePanelIntent) => void;
}

function SignedIn({ ownerId, open }: SignedInProps) {
  const navigate = useNavigate();
  const { caps, scheduleVisible } = useJobTargetCapabilities();
  const [heldId, closeResult] = useRoundJustHeld(ownerId);
  useMissedSummary(ownerId, open);

  // Only the server's word clears them: without a network, people still want to be reminded.
  const isHidden = caps !== null && !scheduleVisible;
  useEffect(() => {
    if (isHidden) void tryCore('reminder:clear');
  }, [isHidden]);

  if (!scheduleVisible) return null;
  return (
    <>
      <SnapshotSync ownerId={ownerId} />
      <AutoLaunchPrompt onExport={() => open({ export: true })} />
      <ScheduleResultDialog
        scheduleId={heldId}
        onClose={closeResult}
        onOpenReport={(path) => void navigate(path)}
        onNextRound={(newRound) => open({ newRound })}
      />
    </>
  );
}

function SnapshotSync({ ownerId }: { ownerId: string }) {
  useSnapshotSync(ownerId);
  return null;
}
