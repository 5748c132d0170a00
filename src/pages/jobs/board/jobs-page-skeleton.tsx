/*
 * Draws grey bones in the shape of the board while the page loads, but not before a short delay
 * has passed. A load that ends sooner unmounts it with nothing ever drawn.
 */
import { useEffect, useState } from 'react';
import { t } from '#shared/text/i18n';
import { pageClock } from '../../frame/time/page-clock';
import { Bone } from '../../frame/widgets/list';
import { Page } from '../../frame/widgets/page';

/** A wait shorter than this would only make the bones flash. */
const SKELETON_DELAY_MS = 300;

export function JobsPageSkeleton() {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = pageClock.setTimeout(() => setLate(true), SKELETON_DELAY_MS);
    // Stops the timer when the jobs arrive first, so no state is set after the component has gone.
    return () => pageClock.clearTimeout(timer);
  }, []);
  if (!isLate) return null;

  // One element used twice in each of the four columns, which makes eight cards.
  const card = (
    <div className="qv-job-card">
      <Bone width="70%" height={10} />
      <Bone width="45%" height={10} />
    </div>
  );
  return (
    <Page width={1200} role="status" aria-busy aria-label={t('jobs.loading')}>
      <div className="qv-jobs-tools">
        <Bone width={44} height={16} />
        <Bone width={64} height={16} />
      </div>
      <div className="qv-board-bones">
        {[0, 1, 2, 3].map((column) => (
          <div key={column}>
            <Bone width={48} height={12} />
            {card}
            {card}
          </div>
        ))}
      </div>
    </Page>
  );
}
