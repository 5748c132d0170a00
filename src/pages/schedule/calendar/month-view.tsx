import { monthChip, monthGrid, monthStats, roundsOn } from '#shared/schedule/calendar';
import { isUpcoming, needsResult, type Round } from '#shared/schedule/round';
import { roundTitle } from '#shared/schedule/round-names';
import { weekdayName } from '#shared/schedule/time-texts';
import { t } from '#shared/text/i18n';
import { sameDay, startOfMonth } from '#shared/time/local-time';
import { CalendarBar, type CalendarProps, lookOf } from './calendar-bar';

const CHIPS_MAX = 3;

export function ScheduleMonthView(calendar: CalendarProps) {
  const { rounds, notice, anchorMs, onAnchor } = calendar;
  const anchor = new Date(anchorMs);
  const weeks = monthGrid(anchorMs);
  const month = { year: anchor.getFullYear(), month: anchor.getMonth() + 1 };
  const title = t('schedule.calendar.yearMonth', month);
  return (
    <div className="qv-calendar">
      <CalendarBar
        period="Month"
        title={title}
        onTurn={(by) => onAnchor(startOfMonth(anchorMs, by))}
      >
        {notice || t('schedule.calendar.monthStats', monthStats(rounds, anchorMs))}
      </CalendarBar>
      <div className="qv-month">
        {weeks[0]?.map((dayMs) => (
          <div key={`weekday ${dayMs}`} className="qv-month-weekday">
            {weekdayName(dayMs)}
          </div>
        ))}
        {weeks.flat().map((dayMs) => (
          <Day key={dayMs} dayMs={dayMs} calendar={calendar} />
        ))}
      </div>
    </div>
  );
}

function Day({ dayMs, calendar }: { dayMs: number; calendar: CalendarProps }) {
  const rounds = roundsOn(dayMs, calendar.rounds).filter(({ status }) => status !== 'RESCHEDULED');
  const more = rounds.length - CHIPS_MAX;
  return (
    <div
      className="qv-month-day"
      data-today={sameDay(dayMs, calendar.nowMs)}
      data-outside={startOfMonth(dayMs) !== startOfMonth(calendar.anchorMs)}
    >
      <span className="qv-calendar-date">{new Date(dayMs).getDate()}</span>
      {rounds.slice(0, CHIPS_MAX).map((round) => (
        <RoundChip key={round.id} round={round} calendar={calendar} />
      ))}
      {more > 0 && (
        <span className="qv-month-more">{t('schedule.calendar.more', { n: more })}</span>
      )}
    </div>
  );
}

function RoundChip({ round, calendar }: { round: Round; calendar: CalendarProps }) {
  const { nowMs, conflictIds, onOpen } = calendar;
  const overlaps = conflictIds.has(round.id) && isUpcoming(round, nowMs);
  return (
    <button
      type="button"
      className="qv-month-chip"
      data-look={needsResult(round, nowMs) ? 'awaiting' : lookOf(round, calendar)}
      data-overlaps={overlaps}
      data-cancelled={round.status === 'CANCELLED'}
      title={roundTitle(round)}
      onClick={() => onOpen(round.id)}
    >
      {`${overlaps ? '⚠ ' : ''}${monthChip(round, nowMs)}`}
    </button>
  );
}
