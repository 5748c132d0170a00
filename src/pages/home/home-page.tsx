/*
 * Lays out home from the one object that useHome gives, which is spread into the cards so that
 * each takes what it needs. Until that object is settled, a bone holds the place of the main card
 * and the suggestion is held back, while the greeting, the side cards, the schedule and the recent
 * sessions are rendered from the start.
 */
import { Button } from 'antd';
import { t } from '#shared/text/i18n';
import { useAuthStore } from '../frame/session/auth-store';
import { Banner } from '../frame/widgets/banner';
import { KoiMascot } from '../frame/widgets/koi-mascot';
import { Bone } from '../frame/widgets/list';
import { Page } from '../frame/widgets/page';
import { OnboardingReminderBanner, useManualPreview } from '../guides/index';
import { HomeChecklistCard } from './checklist-card';
import { greetingAt } from './greeting';
import { ConfigHero, NextRoundHero, SuggestionCard } from './next-cards';
import { RecentSessions } from './recent-sessions';
import { HomeScheduleSlot } from './schedule-slot';
import { ProgressCard, ReviewCard } from './side-cards';
import { ThemeSwitch } from './theme-switch';
import { type Home, useHome } from './use-home';
import './home-page.css';

/** The first thing that a signed-in person sees. The largest thing on it is what to do next. */
export function HomePage() {
  const home = useHome();
  const { isSettled, suggestion } = home;
  const nickname = useAuthStore((session) => session.user?.nickname);
  // The checklist only gets the function that opens the preview. The dialog is rendered by the
  // page itself, so it does not depend on which main card is shown.
  const preview = useManualPreview();
  return (
    <Page className="qv-home">
      <OnboardingReminderBanner />
      <header>
        <KoiMascot state="acheng" size={96} motion="swim" />
        <div className="qv-home-greeting">
          <p>
            {t(greetingAt(new Date(home.nowMs).getHours()))}，{nickname || t('home.defaultName')}
          </p>
          <h1>{t(home.heading)}</h1>
        </div>
        <ThemeSwitch />
      </header>
      <div className="qv-home-main">
        <div>
          {isSettled ? (
            <MainCard {...home} onWindowGuide={preview.open} />
          ) : (
            <Bone height={304} radius={16} />
          )}
          <LoadFailure {...home} />
          {isSettled && suggestion && (
            <SuggestionCard suggestion={suggestion} leads={home.lead === 'suggestion'} />
          )}
        </div>
        <div className="qv-home-side">
          <ProgressCard {...home} />
          <ReviewCard {...home} />
        </div>
      </div>
      {preview.dialog}
      <HomeScheduleSlot {...home} />
      <RecentSessions {...home} />
    </Page>
  );
}

/**
 * A checklist goes before either hero. Without one, the kind has to be tested before the next
 * round is read, since only a hero of the kind schedule is known to have it.
 */
function MainCard({ onWindowGuide, ...home }: Home & { onWindowGuide(): void }) {
  const { checklist, hero, startPractice } = home;
  if (checklist) {
    return (
      <HomeChecklistCard
        checklist={checklist}
        onPractice={startPractice}
        onWindowGuide={onWindowGuide}
      />
    );
  }
  return hero.kind === 'schedule' ? (
    <NextRoundHero {...home} round={hero.next} />
  ) : (
    <ConfigHero {...home} />
  );
}

/**
 * One banner speaks for both lists. If both have failed, the title names the résumés only, but the
 * button still asks for both.
 */
function LoadFailure({ resumesLoad, recentLoad, retryResumes, retryRecent }: Home) {
  if (resumesLoad !== 'failed' && recentLoad !== 'failed') return null;
  // Asks again only for what has failed, so a list that is already there is not loaded a second
  // time.
  function retry(): void {
    if (resumesLoad === 'failed') retryResumes();
    if (recentLoad === 'failed') retryRecent();
  }
  const what = t(resumesLoad === 'failed' ? 'home.progress.resume' : 'home.progress.history');
  return (
    <Banner
      tone="error"
      title={what + t('home.suggestionFailed')}
      action={
        <Button size="small" onClick={retry}>
          {t('common.retry')}
        </Button>
      }
    />
  );
}
