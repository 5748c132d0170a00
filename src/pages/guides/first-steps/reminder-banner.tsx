/*
 * Shows a banner that leads back to the first steps, if takeOnboardingBanner grants it for this
 * launch. The answer is kept in state until the launch id changes or the user closes the banner,
 * and an active interview hides it meanwhile. The number of steps left is worked out anew from the
 * record at each render.
 */
import { CompassOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useEffectEvent, useLayoutEffect, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { isCompleted, visibleSteps } from '#shared/guides/engine';
import { occasionKey } from '#shared/guides/occasion';
import { takeOnboardingBanner } from '#shared/guides/onboarding-reminder';
import { GUIDE_IDS, getGuide } from '#shared/guides/registry';
import { t } from '#shared/text/i18n';
import { useUpdateStore } from '../../frame/stores/update-store';
import { Banner } from '../../frame/widgets/banner';
import { guideContext, useGuideEnv } from '../guide-env';

/** Reminds of the first steps that were left for later, in three launches at most. */
export function OnboardingReminderBanner() {
  const env = useGuideEnv();
  const navigate = useNavigate();
  const interviewActive = useUpdateStore((state) => state.interviewActive);
  const [isShown, setShown] = useState(false);
  const guide = getGuide(GUIDE_IDS.setup);
  const record = env.readRecord(guide.id);

  // Reads the newest record, settings and interview state, yet a change in them doesn't cause
  // another take; only a new launch id does.
  const take = useEffectEvent((launchId: string | null) =>
    takeOnboardingBanner(env.storage, env.userId, launchId, {
      completed: isCompleted(guide, record),
      disabled: record.dontRemind || env.settings.pausedAll,
      interviewActive,
    }),
  );
  // A layout effect settles this before the browser paints, so the banner doesn't push the page
  // down a moment later.
  useLayoutEffect(() => setShown(take(env.launchId)), [env.launchId]);
  if (!isShown || interviewActive) return null;

  const context = { ...guideContext(env, occasionKey.launch(env.launchId), {}), manual: true };
  // Fillers and steps already seen don't count: of four visible steps, with one filler and one
  // other seen, two are left. At zero the title names no number.
  const left = visibleSteps(guide, record, context).filter(
    ({ step }) => !step.filler && !record.seenStepIds.includes(step.id),
  ).length;
  return (
    <Banner
      icon={<CompassOutlined />}
      title={left > 0 ? t('guide.banner.stepsLeft', { left }) : t('guide.banner.unfinished')}
      action={
        <Button type="link" size="small" onClick={() => navigate('/onboarding?manual=1')}>
          {t('guide.banner.continue')}
        </Button>
      }
      onClose={() => setShown(false)}
    />
  );
}
