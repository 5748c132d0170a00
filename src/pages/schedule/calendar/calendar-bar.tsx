import { LeftOutlined, RightOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import type { ReactNode } from 'react';
import { isUpcoming, type Round } from '#shared/schedule/round';
import { t } from '#shared/text/i18n';
import './calendar.css';

export interface CalendarProps {
  rounds: readonly Round[];
  conflictIds: ReadonlySet<string>;
  nextId: string | undefined;
  nowMs: number;
  /** Stands in place of what the bar says of the rounds while those aren't known. */
  notice: ReactNode;
  /** Any moment of the period that is shown. */
  anchorMs: number;
  onAnchor: (anchorMs: number) => void;
  onOpen: (id: string) => void;
}

/** What the colour of a round in a calendar says. */
export function lookOf(round: Round, { nextId, conflictIds, nowMs }: CalendarProps) {
  if (round.id === nextId) return 'next';
  if (!isUpcoming(round, nowMs)) return 'over';
  return conflictIds.has(round.id) ? 'conflict' : 'booked';
}

interface CalendarBarProps {
  period: 'Day' | 'Week' | 'Month';
  title: string;
  onTurn: (by: -1 | 1) => void;
  onToday?: () => void;
  /** At the right end. */
  children: ReactNode;
}

export function CalendarBar({ period, title, onTurn, onToday, children }: CalendarBarProps) {
  return (
    <div className="qv-calendar-bar">
      <Button
        size="small"
        icon={<LeftOutlined aria-hidden />}
        aria-label={t(`schedule.calendar.prev${period}`)}
        onClick={() => onTurn(-1)}
      />
      <Button
        size="small"
        icon={<RightOutlined aria-hidden />}
        aria-label={t(`schedule.calendar.next${period}`)}
        onClick={() => onTurn(1)}
      />
      <h2 aria-live="polite">{title}</h2>
      {onToday && (
        <Button size="small" onClick={onToday}>
          {t('schedule.day.today')}
        </Button>
      )}
      <div className="qv-calendar-aside">{children}</div>
    </div>
  );
}
