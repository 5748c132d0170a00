import type { ReactNode } from 'react';
import { STATUS_DOTS, STATUS_LABELS } from '#shared/jobs/board';
import type { JobStatus } from '#shared/jobs/job-target';
import '../frame/widgets/status-dot.css';

/** A status by its dot and its name, or other words in the name's place. */
export function StatusName({ status, children }: { status: JobStatus; children?: ReactNode }) {
  return (
    <span className="qv-status">
      <span className="qv-status-dot" style={{ background: STATUS_DOTS[status] }} />
      {children ?? STATUS_LABELS[status]}
    </span>
  );
}
