import { useLayoutEffect, useRef } from 'react';
import {
  calendarBlockLabel,
  type HourBlock,
  type HourGrid,
  minutesFrom,
  weekDays,
  weekLayout,
  weekTitle,
} from '#shared/schedule/calendar';
import { roundTitle, shortJobName } from '#shared/schedule/round-names';
import { dateLabel, weekdayName } from '#shared/schedule/time-texts';
import { t } from '#shared/text/i18n';
import { addDays, sameDay, startOfDay, startOfWeek, twoDigits } from '#shared/time/local-time';
import { CalendarBar, type CalendarProps, lookOf } from './calendar-bar';

const HOUR_PX = 56;
const HOUR_LABELS_PX = 52;
const SHORTEST_BLOCK_PX = 22;

/** Rounds that overlap are this wide each, and fan out over the rest of their day. */
const OVERLAPPING_PERCENT = 70;

const px = (minutes: number): number => (minutes / 60) * HOUR_PX;

export function ScheduleDayWeekView(props: CalendarProps & { mode: 'day' | 'week' }) {
  const { mode, rounds, notice, anchorMs, nowMs, onAnchor } = props;
  const isWeek = mode === 'week';
  const firstMs = isWeek ? startOfWeek(anchorMs) : startOfDay(anchorMs);
  const title = isWeek ? weekTitle(firstMs) : dateLabel(firstMs);
  return (
    <div className="qv-calendar">
      <CalendarBar
        period={isWeek ? 'Week' : 'Day'}
        title={title}
        onTurn={(by) => onAnchor(addDays(anchorMs, isWeek ? 7 * by : by))}
        onToday={() => onAnchor(nowMs)}
      >
        {notice ||
          (['next', 'booked', 'conflict'] as const).map((look) => (
            <span key={look} className="qv-calendar-legend" data-look={look}>
              {t(`schedule.calendar.${look}`)}
            </span>
          ))}
      </CalendarBar>
      <Hours
        // Once the rounds are there, it scrolls to them.
        key={title + Boolean(notice)}
        title={title}
        grid={weekLayout(rounds, isWeek ? weekDays(firstMs) : [firstMs])}
        calendar={props}
      />
    </div>
  );
}

interface HoursProps {
  title: string;
  grid: HourGrid;
  calendar: CalendarProps;
}

function Hours({ title, grid: { startHour, endHour, days }, calendar }: HoursProps) {
  const hours = Array.from({ length: endHour - startHour }, (_, at) => startHour + at);
  const nowMin = minutesFrom(startHour, calendar.nowMs);
  const isNowInside = nowMin >= 0 && nowMin <= hours.length * 60;
  const isToday = (dayMs: number): boolean => sameDay(dayMs, calendar.nowMs);
  const columns = days.map(({ blocks }, at) => columnWidth(blocks.length > 0, at >= 5));

  const scroller = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    if (scroller.current) scrollToNow(scroller.current);
  }, []);

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a week without rounds must scroll by keyboard too
    <section ref={scroller} className="qv-hours" aria-label={title} tabIndex={0}>
      <div style={{ gridTemplateColumns: [`${HOUR_LABELS_PX}px`, ...columns].join(' ') }}>
        <div className="qv-hours-head qv-hours-labels" />
        {days.map(({ dayMs }) => (
          <div key={dayMs} className="qv-hours-head" data-today={isToday(dayMs)}>
            {weekdayName(dayMs)}
            <span className="qv-calendar-date">{new Date(dayMs).getDate()}</span>
          </div>
        ))}
        <div className="qv-hours-labels" aria-hidden>
          {hours.map((hour) => (
            <div key={hour} style={{ height: HOUR_PX }}>{`${twoDigits(hour)}:00`}</div>
          ))}
        </div>
        {days.map(({ dayMs, blocks }) => (
          <div
            key={dayMs}
            className="qv-hours-day"
            data-today={isToday(dayMs)}
            style={{ backgroundSize: `100% ${HOUR_PX}px` }}
          >
            {blocks.map((block) => (
              <Block key={block.round.id} block={block} calendar={calendar} />
            ))}
            {isToday(dayMs) && isNowInside && (
              <div className="qv-hours-now" style={{ top: px(nowMin) }} />
            )}
          </div>
        ))}
      </div>
    </section>
  );
}

/** Free days give way before the week has to scroll, and a free weekend always does. */
function columnWidth(hasRounds: boolean, isWeekend: boolean): string {
  if (hasRounds) return 'minmax(74px, 1fr)';
  return isWeekend ? 'minmax(28px, 0.35fr)' : 'minmax(40px, 1fr)';
}

function Block({ block, calendar }: { block: HourBlock; calendar: CalendarProps }) {
  const { round, top, height, lane, lanes } = block;
  const width = lanes > 1 ? OVERLAPPING_PERCENT : 100;
  const left = lanes > 1 ? ((100 - width) * lane) / (lanes - 1) : 0;
  return (
    <button
      type="button"
      className="qv-hours-block"
      data-look={lookOf(round, calendar)}
      title={roundTitle(round)}
      style={{
        top: px(top) + 1,
        height: Math.max(SHORTEST_BLOCK_PX, px(height) - 2),
        left: `calc(${left}% + 3px)`,
        width: `calc(${width}% - 6px)`,
        zIndex: lane,
      }}
      onClick={() => calendar.onOpen(round.id)}
    >
      <strong>{shortJobName(round.job)}</strong>{' '}
      <span>{calendarBlockLabel(round, calendar.nowMs)}</span>
    </button>
  );
}

/** Begins at today, with the present in sight; in another week, at its first round. */
function scrollToNow(scroller: HTMLElement): void {
  const find = (selector: string) => scroller.querySelector<HTMLElement>(selector);
  const today = find('.qv-hours-day[data-today="true"]');
  const mark = find('.qv-hours-now') ?? find('.qv-hours-block');
  scroller.scrollLeft = today ? today.offsetLeft - HOUR_LABELS_PX : 0;
  scroller.scrollTop = mark ? mark.offsetTop - scroller.clientHeight / 2 : 0;
}
