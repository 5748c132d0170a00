import { EditOutlined, ExportOutlined } from '@ant-design/icons';
import { App, Button } from 'antd';
import { type ReactNode, useState } from 'react';
import { jobTargetErrorText } from '#shared/jobs/errors';
import { conflictsOf, conflictText } from '#shared/schedule/conflicts';
import { safeMeetingUrl } from '#shared/schedule/meeting-url';
import { isUpcoming, type JobScheduleDetail, type ScheduleList } from '#shared/schedule/round';
import { jobTitle, roundName } from '#shared/schedule/round-names';
import { RESULT_TEXTS, statusBadge } from '#shared/schedule/round-state';
import { countdownText } from '#shared/schedule/time-texts';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { core } from '../../frame/bridge';
import { leaveFocusedField } from '../../frame/dom-events';
import { useIsShown } from '../../frame/hooks/use-is-shown';
import { useNow } from '../../frame/hooks/use-now';
import { useOpening } from '../../frame/hooks/use-opening';
import { dropUnsavedOf } from '../../frame/saved-text';
import { ConfirmDialog } from '../../frame/widgets/dialog';
import { Drawer } from '../../frame/widgets/drawer';
import { LoadErrorCard } from '../../frame/widgets/load-error-card';
import { MoreMenu } from '../../frame/widgets/more-menu';
import { PageLoadingView } from '../../frame/widgets/page-loading-view';
import { Tag } from '../../frame/widgets/tag';
import { notifyScheduleChanged } from '../schedule-events';
import { useStartFromSchedule } from '../start-from-schedule';
import { AfterTheRound } from './after-the-round';
import { BeforeTheRound } from './before-the-round';
import { type LoadedRound, useRound } from './use-round';
import './round-drawer.css';

const RESULT_TONES = { PASSED: 'success', FAILED: 'error', WITHDRAWN: 'neutral' } as const;

const MARKS = [
  { status: 'CANCELLED', label: 'markCancelled', done: 'markedCancelled' },
  { status: 'NO_SHOW', label: 'markNoShow', done: 'markedNoShow' },
] as const;
const RESTORE = [{ status: 'SCHEDULED', label: 'restore', done: 'restored' }] as const;

/** Each new one reads its round anew, also when it names the same. */
export interface Selection {
  id: string;
}

interface HostProps {
  /** Nothing while the rounds aren't known. */
  list: ScheduleList | null;
  onClose: () => void;
  onOpen: (id: string) => void;
  onEdit: (round: JobScheduleDetail) => void;
  onExport: (round: JobScheduleDetail) => void;
  onNextRound: (round: JobScheduleDetail) => void;
  onOpenJob: (jobTargetId: string) => void;
}

/** One round in full; every change is saved at once. */
export function ScheduleRoundDrawer(props: HostProps & { selection: Selection | null }) {
  const { selection, ...host } = props;
  const { subject, key } = useOpening(selection);
  // Each round has a drawer of its own, so a late reply about one can't reach another.
  return subject && <OpenedRound key={key} id={subject.id} open={selection !== null} {...host} />;
}

function OpenedRound({ id, open, ...host }: HostProps & { id: string; open: boolean }) {
  const { message } = App.useApp();
  const nowMs = useNow();
  const isShown = useIsShown(open);
  const loaded = useRound(id);
  const [deletion, setDeletion] = useState<'none' | 'asked' | 'running'>('none');
  const askToDelete = (): void => setDeletion('asked');

  function close(): void {
    leaveFocusedField();
    host.onClose();
  }

  async function remove(): Promise<void> {
    setDeletion('running');
    try {
      await api.deleteJobSchedule(id);
      dropUnsavedOf(`round ${id}`);
      message.success(t('schedule.deleted'));
      if (isShown()) host.onClose();
    } catch (error) {
      message.error(jobTargetErrorText(error, t('schedule.deleteFailed')));
    } finally {
      setDeletion('none');
      // Also after a failure, since the server may have deleted it without our hearing of it.
      notifyScheduleChanged();
    }
  }

  if (loaded.kind !== 'loaded') {
    return (
      <Drawer open={open} onClose={close} title={t('schedule.drawer.interview')}>
        {loaded.kind === 'failed' ? (
          <LoadErrorCard title={loaded.why} onRetry={loaded.retry} />
        ) : (
          <PageLoadingView label={t('schedule.loading')} />
        )}
      </Drawer>
    );
  }

  const { round } = loaded;
  const isAhead = isUpcoming(round, nowMs);
  const compared = host.list?.schedules.some((one) => one.id === id) ? host.list : undefined;
  const afterwards = (
    <>
      <Button type="text" className="qv-round-aside" onClick={askToDelete}>
        {t('schedule.drawer.deleteRound')}
      </Button>
      <Button type="primary" onClick={() => host.onNextRound(round)}>
        {t('schedule.drawer.bookNext')}
      </Button>
    </>
  );
  return (
    <Drawer
      open={open}
      onClose={close}
      className="qv-round-drawer"
      eyebrow={jobTitle(round.job)}
      title={roundName(round)}
      actions={<Actions loaded={loaded} host={host} onDelete={askToDelete} />}
      head={<Badges round={round} nowMs={nowMs} />}
      footer={isAhead ? <WaysIn round={round} /> : afterwards}
    >
      {isAhead ? (
        <BeforeTheRound
          loaded={loaded}
          conflict={compared && conflictText(conflictsOf(id, compared))}
          onEdit={() => host.onEdit(round)}
          onOpenJob={() => host.onOpenJob(round.jobTargetId)}
        />
      ) : (
        <AfterTheRound loaded={loaded} rounds={host.list?.schedules ?? []} onOpen={host.onOpen} />
      )}
      <ConfirmDialog
        danger
        open={deletion !== 'none'}
        busy={deletion === 'running'}
        title={t('schedule.drawer.deleteTitle')}
        confirmLabel={t('schedule.delete')}
        onConfirm={remove}
        onCancel={() => setDeletion('none')}
      >
        {t('schedule.drawer.deleteContent')}
      </ConfirmDialog>
    </Drawer>
  );
}

interface ActionsProps {
  loaded: LoadedRound;
  host: HostProps;
  onDelete: () => void;
}

function Actions({ loaded: { round, record }, host, onDelete }: ActionsProps) {
  const button = (label: string, icon: ReactNode, onClick: () => void) => (
    <Button
      type="text"
      size="small"
      icon={icon}
      aria-label={label}
      title={label}
      onClick={onClick}
    />
  );
  const marks = (round.status === 'SCHEDULED' ? MARKS : RESTORE).map(({ status, label, done }) => ({
    key: status,
    label: t(`schedule.drawer.${label}`),
    onClick: () => void record({ status }, t(`schedule.drawer.${done}`)),
  }));
  const deletion = { key: 'delete', label: t('schedule.drawer.deleteRound'), danger: true };
  return (
    <>
      {button(t('schedule.export.title'), <ExportOutlined aria-hidden />, () =>
        host.onExport(round),
      )}
      {button(t('schedule.drawer.edit'), <EditOutlined aria-hidden />, () => host.onEdit(round))}
      <MoreMenu
        label={t('schedule.drawer.more')}
        items={[...marks, { ...deletion, onClick: onDelete }]}
      />
    </>
  );
}

function Badges({ round, nowMs }: { round: JobScheduleDetail; nowMs: number }) {
  const { text, tone } = statusBadge(round, nowMs);
  const { result } = round;
  return (
    <div className="qv-chips">
      <Tag tone={tone === 'booked' ? 'info' : 'neutral'}>{text}</Tag>
      {isUpcoming(round, nowMs) && <Tag tone="warning">{countdownText(round, nowMs)}</Tag>}
      {result !== 'PENDING' && <Tag tone={RESULT_TONES[result]}>{RESULT_TEXTS[result]}</Tag>}
    </div>
  );
}

function WaysIn({ round }: { round: JobScheduleDetail }) {
  const { message } = App.useApp();
  const start = useStartFromSchedule();
  const link = safeMeetingUrl(round.meeting?.url);

  function join(url: string): void {
    core()
      .invoke('app:open-link', url)
      .catch(() => void message.error(t('schedule.drawer.linkFailed')));
  }

  return (
    <>
      <Button type="link" className="qv-round-aside" onClick={() => start(round.id, 'practice')}>
        {t('schedule.action.practice')}
      </Button>
      {link && <Button onClick={() => join(link)}>{t('schedule.action.join')}</Button>}
      <Button type="primary" onClick={() => start(round.id, 'interview')}>
        {t('schedule.action.start')}
      </Button>
    </>
  );
}
