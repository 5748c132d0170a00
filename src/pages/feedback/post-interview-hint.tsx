import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { claimPostInterviewHint } from '#shared/feedback/post-interview-hint';
import { t } from '#shared/text/i18n';
import { useAuthStore } from '../frame/session/auth-store';
import { pageClock } from '../frame/time/page-clock';
import { Banner } from '../frame/widgets/banner';
import { useFeedbackEntry } from './use-feedback-entry';

/** Dormant: no build sets this mark, so the hint never shows. The core reads the same mark. */
const isUiV5Build = (): boolean => document.documentElement.hasAttribute('data-ui-v5');

/** Asks above an interview's record how it went, once a week at most. */
export function PostInterviewFeedbackHint() {
  const { enabled, open } = useFeedbackEntry();
  const userId = useAuthStore(({ user }) => user?.id);
  const [isShown, setShown] = useState(false);

  useEffect(() => {
    if (!isUiV5Build() || !enabled || !userId) return;
    if (claimPostInterviewHint(localStorage, userId, pageClock.now())) setShown(true);
  }, [enabled, userId]);

  function write(): void {
    setShown(false);
    open({ source: 'rating', module: 'interview' });
  }

  if (!isShown || !enabled) return null;
  return (
    <Banner
      title={t('feedback.postHint')}
      onClose={() => setShown(false)}
      action={
        <Button size="small" onClick={write}>
          {t('feedback.postHintWrite')}
        </Button>
      }
    />
  );
}
