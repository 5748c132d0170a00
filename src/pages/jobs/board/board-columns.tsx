/*
 * Lays the job groups out as columns or sections and turns a dropped card into a request to move
 * it. A card puts its job's id into the drag data when the drag begins; the column reads it on
 * drop and passes it on with its own status. Which card is dragged and which column is pointed at
 * are kept here, purely for display. The move itself is the caller's work.
 */
import { type DragEvent, useState, useSyncExternalStore } from 'react';
import { BOARD_LIST_BREAKPOINT, type BoardGroup } from '#shared/jobs/board';
import type { JobStatus } from '#shared/jobs/job-target';
import { t } from '#shared/text/i18n';
import { followWindowSize } from '../../frame/dom-events';
import { pageClock } from '../../frame/time/page-clock';
import { StatusName } from '../status-name';
import { JobBoardCard, type OpenFromCard } from './job-board-card';

interface BoardColumnsProps {
  groups: readonly BoardGroup[];
  showsEnded: boolean;
  onShowEnded: () => void;
  onMove: (jobId: string, to: JobStatus) => void;
  onOpen: OpenFromCard;
}

/** The statuses side by side, where cards can be dropped; in a narrow window, one below the other. */
export function BoardColumns(props: BoardColumnsProps) {
  const { groups, showsEnded, onShowEnded, onMove, onOpen } = props;
  // The snapshot is a boolean, so a resize draws the board anew just when the breakpoint is
  // crossed.
  const isWide = useSyncExternalStore(followWindowSize, () => innerWidth >= BOARD_LIST_BREAKPOINT);
  const [draggedId, setDraggedId] = useState<string | null>(null);
  const [pointedAt, setPointedAt] = useState<JobStatus | null>(null);
  const nowMs = pageClock.now();
  // Empty groups stay in the wide layout because a card may be dropped there; in the narrow one
  // they would be bare headings.
  const shown = groups
    .filter(({ status }) => showsEnded || status !== 'CLOSED')
    .filter(({ jobs }) => isWide || jobs.length > 0);
  // Counted from all groups, since the closed one is missing from those shown while its button
  // stands in for it.
  const endedCount = groups.find(({ status }) => status === 'CLOSED')?.jobs.length ?? 0;

  function endDrag(): void {
    setDraggedId(null);
    setPointedAt(null);
  }

  const dropZone = (status: JobStatus) => ({
    'data-pointed-at': pointedAt === status,
    onDragOver(event: DragEvent) {
      // A browser allows a drop just where dragover has been cancelled.
      event.preventDefault();
      setPointedAt(status);
    },
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      // The event also fires when the pointer moves onto a card inside the column. Without this
      // test the mark would flicker; a null target, as on leaving the window, clears it.
      if (!currentTarget.contains(relatedTarget as Node | null)) setPointedAt(null);
    },
    onDrop(event: DragEvent) {
      event.preventDefault();
      // A card that has moved is drawn anew, and never hears that its drag has ended.
      endDrag();
      // Text dragged in from elsewhere arrives as an id that matches no job, and the board's move
      // ignores it.
      onMove(event.dataTransfer.getData('text/plain'), status);
    },
  });

  return (
    <div className="qv-board" data-layout={isWide ? 'columns' : 'sections'}>
      {shown.map(({ status, label, jobs }) => (
        <section key={status} aria-label={label} {...(isWide && dropZone(status))}>
          <h2>
            <StatusName status={status} /> <span className="qv-board-count">{jobs.length}</span>
          </h2>
          <ul>
            {jobs.map((job) => (
              <JobBoardCard
                key={job.id}
                job={job}
                nowMs={nowMs}
                isDragged={job.id === draggedId}
                onDragStart={() => setDraggedId(job.id)}
                onDragEnd={endDrag}
                onOpen={onOpen}
              />
            ))}
          </ul>
        </section>
      ))}
      {isWide && !showsEnded && (
        <button
          type="button"
          className="qv-board-ended"
          aria-label={`${t('jobs.board.expandEnded')} ${endedCount}`}
          onClick={onShowEnded}
          {...dropZone('CLOSED')}
        >
          <span>{t('jobs.status.ended')}</span> {endedCount}
        </button>
      )}
    </div>
  );
}
