import { ExclamationCircleFilled, RightOutlined } from '@ant-design/icons';
import { App, Button } from 'antd';
import { agenda } from '#shared/schedule/agenda';
import { conflictsOf, conflictText } from '#shared/schedule/conflicts';
import { safeMeetingUrl } from '#shared/schedule/meeting-url';
import type { JobSchedule, Round } from '#shared/schedule/round';
import {
  checklistProgress,
  jobTitle,
  roundAndModeText,
  roundName,
  scheduleModeText,
  splitRoundLabel,
} from '#shared/schedule/round-names';
import {
  countdownText,
  dateLabel,
  startTime,
  timeRange,
  weekdayName,
} from '#shared/schedule/time-texts';
import { t } from '#shared/text/i18n';
import { sameDay } from '#shared/time/local-time';
import { api } from '../frame/api/api';
import { core } from '../frame/bridge';
import { Card } from '../frame/widgets/card';
import { Tag } from '../frame/widgets/tag';
import { useResumes } from '../resumes/index';
import { ModeIcon } from './mode-icon';
import { useStartFromSchedule } from './start-from-schedule';
import type { ScheduleData } from './use-job-schedules';
import './agenda.css';

interface AgendaProps {
  data: ScheduleData;
  nowMs: number;
  onOpen: (id: string) => void;
}

/** The next round, the rest of today, and the week ahead. */
export function ScheduleAgenda({ data, nowMs, onOpen }: AgendaProps) {
  const { next, today, upcoming } = agenda(data.schedules, nowMs);
  const [firstPending] = data.pending;
  const section = (title: string, rounds: readonly Round[], isToday: boolean) => {
    // The next one has a card of its own above.
    const others = rounds.filter((round) => round !== next);
    const noUpcoming = rounds.length > 0 ? 'noMoreUpcoming' : 'noUpcoming';
    return (
      <>
        <h2>
          {title} <span>{`${rounds.length} ${t('schedule.agenda.countUnit')}`}</span>
        </h2>
        {others.map((round) => (
          <AgendaRow
            key={round.id}
            round={round}
            isToday={isToday}
            conflict={conflictText(conflictsOf(round.id, data))}
            onOpen={() => onOpen(round.id)}
          />
        ))}
        {others.length === 0 && (
          <p>{t(`schedule.panel.${isToday ? 'noMoreToday' : noUpcoming}`)}</p>
        )}
      </>
    );
  };
  return (
    <div className="qv-agenda">
      <div className="qv-agenda-list">
        {next && <NextRoundCard round={next} nowMs={nowMs} onOpen={() => onOpen(next.id)} />}
        {section(t('schedule.panel.today', { date: dateLabel(nowMs) }), today, true)}
        {section(t('schedule.panel.upcoming'), upcoming, false)}
      </div>
      {firstPending && (
        <button type="button" className="qv-agenda-pending" onClick={() => onOpen(firstPending.id)}>
          <span>
            <strong>{`${data.pending.length} ${t('schedule.agenda.pendingResult')}`}</strong>{' '}
            {t('schedule.agenda.pendingHint')}
          </span>{' '}
          <span className="qv-agenda-fill">
            {t('schedule.agenda.fill')} <RightOutlined aria-hidden />
          </span>
        </button>
      )}
    </div>
  );
}

interface NextRoundCardProps {
  round: JobSchedule;
  nowMs: number;
  onOpen: () => void;
}

function NextRoundCard({ round, nowMs, onOpen }: NextRoundCardProps) {
  const { message } = App.useApp();
  const start = useStartFromSchedule();
  const resume = useResumes().resumes.find(({ id }) => id === round.resumeId);
  const label = splitRoundLabel(round.roundLabel);
  const day = sameDay(round.startAt, nowMs) ? '' : `${dateLabel(round.startAt)} `;

  async function join(): Promise<void> {
    try {
      const link = safeMeetingUrl((await api.getJobSchedule(round.id)).meeting?.url);
      if (link) await core().invoke('app:open-link', link);
    } catch {
      message.error(t('schedule.panel.linkFailed'));
    }
  }

  return (
    <Card variant="next" className="qv-agenda-next">
      <div className="qv-agenda-when">
        <Tag solid>{countdownText(round, nowMs)}</Tag>
        {day + timeRange(round)}
      </div>
      <button type="button" className="qv-row-open" onClick={onOpen}>
        {jobTitle(round.job)}
      </button>
      <div className="qv-agenda-tags">
        <Tag tone="info">{label.round || roundName(round)}</Tag>
        {label.type && <Tag tone="info">{label.type}</Tag>}
        {round.mode && (
          <span>
            <ModeIcon mode={round.mode} /> {scheduleModeText(round)}
          </span>
        )}
      </div>
      <div className="qv-agenda-facts">
        {resume && <div>{t('schedule.agenda.resume', { resumeName: resume.fileName })}</div>}
        {checklistProgress(round.checklist)}
      </div>
      <div className="qv-agenda-actions">
        <Button type="primary" onClick={() => start(round.id, 'interview')}>
          {t('schedule.action.start')}
        </Button>
        {round.meeting.hasUrl && <Button onClick={join}>{t('schedule.action.join')}</Button>}
        <Button type="link" onClick={() => start(round.id, 'practice')}>
          {t('schedule.action.practice')}
        </Button>
      </div>
    </Card>
  );
}

interface AgendaRowProps {
  round: Round;
  isToday: boolean;
  conflict: string | null;
  onOpen: () => void;
}

function AgendaRow({ round, isToday, conflict, onOpen }: AgendaRowProps) {
  const length = round.allDay ? '' : t('schedule.minutes', { n: round.durationMin });
  return (
    <button
      type="button"
      className="qv-agenda-row"
      data-tone={conflict ? 'error' : undefined}
      onClick={onOpen}
    >
      <span>
        <strong>{isToday ? startTime(round) : weekdayName(round.startAt)}</strong>{' '}
        {isToday ? length : startTime(round)}
      </span>{' '}
      <span>
        <strong>{jobTitle(round.job)}</strong> <ModeIcon mode={round.mode} />{' '}
        {roundAndModeText(round)}{' '}
        {conflict && (
          <span className="qv-agenda-conflict">
            <ExclamationCircleFilled aria-hidden /> {conflict}
          </span>
        )}
      </span>
    </button>
  );
}
