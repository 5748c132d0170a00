import {
  CheckOutlined,
  ClockCircleOutlined,
  CloseOutlined,
  ExclamationOutlined,
} from '@ant-design/icons';
import { Button } from 'antd';
import { conflictsOf, conflictText } from '#shared/schedule/conflicts';
import type { NewRound } from '#shared/schedule/intent';
import { byTurn, isUpcoming, type Round, type ScheduleList } from '#shared/schedule/round';
import { nextRound, roundName, scheduleModeText } from '#shared/schedule/round-names';
import { roundState, roundStateText } from '#shared/schedule/round-state';
import { dayAndWeekday, startTime } from '#shared/schedule/time-texts';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { useNow } from '../frame/hooks/use-now';
import { LoadErrorCard } from '../frame/widgets/load-error-card';
import { Tag } from '../frame/widgets/tag';
import { LineButton } from './round-controls';
import { useStartFromSchedule } from './start-from-schedule';
import { useJobSchedules } from './use-job-schedules';
import './job-rounds-list.css';

const LOOKS = {
  passed: { Icon: CheckOutlined, mark: 'success', tag: 'success' },
  failed: { Icon: CloseOutlined, mark: 'neutral', tag: 'error' },
  cancelled: { Icon: CloseOutlined, mark: 'neutral', tag: 'neutral' },
  booked: { Icon: ClockCircleOutlined, mark: 'info', tag: 'info' },
  awaiting: { Icon: ClockCircleOutlined, mark: 'neutral', tag: 'neutral' },
} as const;

const CONFLICT_MARK = { Icon: ExclamationOutlined, mark: 'error' } as const;

interface JobRoundsListProps {
  jobTargetId: string;
  onOpen: (scheduleId: string) => void;
  onAddRound: (round: NewRound) => void;
}

/** The rounds of one job, as a timeline. */
export function JobRoundsList({ jobTargetId, onOpen, onAddRound }: JobRoundsListProps) {
  const { data, failed, reload } = useJobSchedules(true);
  const all = data?.schedules ?? [];
  const rounds = all.filter((round) => round.jobTargetId === jobTargetId).sort(byTurn);

  function body() {
    if (data && rounds.length > 0) {
      return (
        <ol>
          {rounds.map((round) => (
            <RoundItem key={round.id} round={round} list={data} onOpen={() => onOpen(round.id)} />
          ))}
        </ol>
      );
    }
    if (!failed) return <p>{t(data ? 'schedule.rounds.empty' : 'schedule.loading')}</p>;
    return <LoadErrorCard compact title={t('schedule.loadFailed')} onRetry={reload} />;
  }

  return (
    <section className="qv-job-rounds">
      <header>
        <h3>{t('schedule.rounds.title')}</h3>
        {/* Without the rounds, the next one's number would be a guess. */}
        <Button
          size="small"
          disabled={!data}
          onClick={() => onAddRound({ jobTargetId, ...nextRound(rounds) })}
        >
          {t('schedule.rounds.add')}
        </Button>
      </header>
      {body()}
    </section>
  );
}

interface RoundItemProps {
  round: Round;
  list: ScheduleList;
  onOpen: () => void;
}

function RoundItem({ round, list, onOpen }: RoundItemProps) {
  const nowMs = useNow();
  const start = useStartFromSchedule();
  const state = roundState(round, nowMs);
  const conflict = isUpcoming(round, nowMs) ? conflictText(conflictsOf(round.id, list)) : null;
  const { Icon, mark } = conflict && state !== 'passed' ? CONFLICT_MARK : LOOKS[state];
  const how = scheduleModeText(round) || t('schedule.rounds.modeUnset');
  return (
    <li>
      <span className="qv-job-round-mark" data-tone={mark}>
        <Icon aria-hidden />
      </span>
      <button type="button" onClick={onOpen}>
        <strong>{roundName(round)}</strong>{' '}
        <Tag tone={LOOKS[state].tag}>{roundStateText(round, nowMs)}</Tag>{' '}
        <span className="qv-job-round-line" data-conflict={conflict !== null}>
          {joinPresent([`${dayAndWeekday(round.startAt)} ${startTime(round)}`, how, conflict])}
        </span>
      </button>
      <div>
        {state === 'booked' && (
          <>
            <LineButton onClick={() => start(round.id, 'interview')}>
              {t('schedule.action.start')}
            </LineButton>
            <LineButton onClick={() => start(round.id, 'practice')}>
              {t('schedule.action.practice')}
            </LineButton>
          </>
        )}
        {round.resultNote && <span>{`「${round.resultNote}」`}</span>}
      </div>
    </li>
  );
}
