/*
 * Draws one job as a draggable card with its tags, its next date and a way into its interview
 * practice. It holds no state: drag and click are reported to the board, which says in return
 * whether this card is the one being dragged.
 */
import { CalendarOutlined, ExclamationCircleFilled } from '@ant-design/icons';
import type { DragEvent } from 'react';
import { type CardTag, cardDateLine, cardTags } from '#shared/jobs/board';
import type { JobTarget, MatchLevel } from '#shared/jobs/job-target';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { Tag } from '../../frame/widgets/tag';
import type { Tone } from '../../frame/widgets/tone';

/**
 * Keyed by the full set of levels, so a new match level won't compile until it has a tone.
 */
const LEVEL_TONES: Readonly<Record<MatchLevel, Tone>> = {
  HIGH: 'success',
  MEDIUM: 'warning',
  LOW: 'neutral',
};

/**
 * Without a tab the caller decides which one opens; the practice link asks for 'prep'.
 */
export type OpenFromCard = (jobId: string, tab?: 'prep') => void;

interface JobBoardCardProps {
  job: JobTarget;
  nowMs: number;
  isDragged: boolean;
  onDragStart: () => void;
  onDragEnd: () => void;
  onOpen: OpenFromCard;
}

/**
 * Belongs to the button inside the card, not to the list item, so a click or focus on the element
 * found by it reaches what opens the job.
 */
export const jobCardId = (jobId: string): string => `qv-job-card-${jobId}`;

export function JobBoardCard(props: JobBoardCardProps) {
  const { job, nowMs, isDragged, onDragStart, onDragEnd, onOpen } = props;
  const where = joinPresent([job.company, job.city]);
  const date = cardDateLine(job, nowMs);
  // Without a date the calendar is chosen here but not drawn, as the whole date line is left out.
  const DateIcon = date?.soon ? ExclamationCircleFilled : CalendarOutlined;

  function beginDrag({ dataTransfer }: DragEvent): void {
    // The column's drop handler reads the id back under this same type; the two must stay alike.
    dataTransfer.setData('text/plain', job.id);
    dataTransfer.effectAllowed = 'move';
    onDragStart();
  }

  return (
    <li
      className="qv-job-card"
      data-soon={date?.soon}
      data-dragged={isDragged}
      draggable
      onDragStart={beginDrag}
      onDragEnd={onDragEnd}
    >
      <button
        type="button"
        id={jobCardId(job.id)}
        className="qv-job-card-open"
        title={joinPresent([where, job.position], '\n')}
        onClick={() => onOpen(job.id)}
      >
        <span className="qv-job-card-where">{where}</span>{' '}
        <span className="qv-job-card-position">{job.position}</span>
      </button>
      <div className="qv-job-card-tags">
        {cardTags(job).map((tag) => (
          <Tag key={tag.kind} tone={toneOf(tag)} outlined={tag.kind !== 'tailored'}>
            {tag.text}
          </Tag>
        ))}
      </div>
      {date && (
        <div className="qv-job-card-date">
          <DateIcon aria-hidden />
          <span>{date.text}</span>
        </div>
      )}
      {job.interviewCount > 0 && (
        <button type="button" className="qv-job-card-link" onClick={() => onOpen(job.id, 'prep')}>
          {t('jobs.board.practiceCount', { n: job.interviewCount })}
        </button>
      )}
    </li>
  );
}

/**
 * A match tag alone carries a level: HIGH gives 'success', LOW gives 'neutral', the tone that
 * other kinds of tag get too.
 */
function toneOf(tag: CardTag): Tone {
  return tag.kind === 'match' ? LEVEL_TONES[tag.level] : 'neutral';
}
