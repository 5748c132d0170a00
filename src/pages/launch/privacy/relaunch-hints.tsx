import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { readStored, tryToStore } from '#shared/base/page-storage';
import { t } from '#shared/text/i18n';
import { useUpdateStore } from '../../frame/stores/update-store';
import { pageClock } from '../../frame/time/page-clock';
import { Banner } from '../../frame/widgets/banner';
import { useRelaunchAction } from './relaunch';
import { useScreenAccessFlags, useScreenRelaunchNeeded } from './screen-relaunch';
import './privacy.css';

const SCREEN_RELAUNCH_BANNER_KEY = 'qv.screenRelaunchBanner.shownAt';

/** Under the row of the interviewer's sound, for somebody who has been to the settings for it. */
export function ScreenRelaunchHintRow() {
  const isNeeded = useScreenRelaunchNeeded('any');
  const interviewActive = useUpdateStore((updates) => updates.interviewActive);
  if (!isNeeded) return null;
  return (
    <Banner
      className="qv-privacy-hint"
      tone="warning"
      action={!interviewActive && <RelaunchButton />}
    >
      {t('privacy.permGuide.card.screen-relaunch.desc')}
    </Banner>
  );
}

/** Says once, and never again, that the permission only counts after a restart. */
export function ScreenRelaunchBanner() {
  const [isClosed, setClosed] = useState(wasBannerShown);
  const interviewActive = useUpdateStore((updates) => updates.interviewActive);
  const selfCheckOpen = useScreenAccessFlags((flags) => flags.selfCheckOpen);
  const shows = useScreenRelaunchNeeded('system', !isClosed && !interviewActive) && !selfCheckOpen;

  useEffect(() => {
    if (!shows) return;
    useScreenAccessFlags.setState({ bannerShown: true });
    tryToStore(localStorage, SCREEN_RELAUNCH_BANNER_KEY, String(pageClock.now()));
  }, [shows]);

  if (!shows) return null;
  return (
    <Banner
      className="qv-relaunch-banner"
      tone="warning"
      title={t('privacy.permGuide.card.screen-relaunch.title')}
      action={<RelaunchButton />}
      onClose={() => setClosed(true)}
    />
  );
}

function RelaunchButton() {
  const { running, relaunch } = useRelaunchAction();
  return (
    <Button type="primary" size="small" disabled={running} onClick={relaunch}>
      {t('privacy.permGuide.action.relaunch')}
    </Button>
  );
}

function wasBannerShown(): boolean {
  const isStored = readStored(localStorage, SCREEN_RELAUNCH_BANNER_KEY) !== null;
  return isStored || useScreenAccessFlags.getState().bannerShown;
}
