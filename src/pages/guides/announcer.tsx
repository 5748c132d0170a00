import { useEffect, useState } from 'react';
import { t } from '#shared/text/i18n';
import { pageClock } from '../frame/time/page-clock';
import type { GuideRun } from './use-guide';

/** Tells screen readers the step of a run. They speak only of a change, so it is empty first. */
export function GuideLiveAnnouncer({ run }: { run: GuideRun }) {
  const { current, total, step } = run;
  const text = t('guide.stepOfTitle', { current: current + 1, total, title: step?.title ?? '' });
  const [spoken, setSpoken] = useState('');
  useEffect(() => {
    const timer = pageClock.setTimeout(() => setSpoken(text), 0);
    return () => pageClock.clearTimeout(timer);
  }, [text]);
  return (
    <span className="qv-visually-hidden" aria-live="polite" aria-atomic>
      {spoken === text && text}
    </span>
  );
}
