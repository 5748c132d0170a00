import { type RefObject, useEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { Page, PageHeader, Section } from '../frame/widgets/page';
import { AmbientSoundSettings } from './ambient/ambient-sound-settings';
import { AppCard } from './cards/app-card';
import { CareerProfileCard } from './cards/career-card';
import { DataRows } from './cards/data-rows';
import { GuideCentre } from './cards/guide-centre';
import { ReminderSettings } from './cards/reminder-card';
import { type PreferenceTab, PreferenceTabs } from './preferences/preference-tabs';
import { PrivacySettingsSection } from './privacy/privacy-section';
import './settings-page.css';

/** The values of `?section=` that open a tab of the preferences. */
const TABS = new Map<string | null, PreferenceTab>([
  ['shortcuts', 'shortcuts'],
  ['devices', 'audio'],
]);

/** With any of these a person takes the scrolling over. */
const OWN_MOVES = ['wheel', 'pointerdown', 'keydown'] as const;

export function SettingsPage() {
  const navigate = useNavigate();
  const { search, key: visit } = useLocation();
  const section = new URLSearchParams(search).get('section');
  const tab = TABS.get(section);
  const privacy = useRef<HTMLElement>(null);
  const preferences = useRef<HTMLElement>(null);
  const data = useRef<HTMLElement>(null);
  useArrivalAt(tab ? preferences : section === 'privacy' ? privacy : undefined, visit);

  return (
    <Page className="qv-settings">
      <PageHeader title={t('settings.page.title')} />
      <CareerProfileCard />
      <Section ref={privacy} title={t('settings.page.privacy')}>
        <PrivacySettingsSection
          onOpenShortcuts={() => show(preferences.current)}
          onOpenData={() => show(data.current)}
          onOpenAbout={() => navigate('/about')}
        />
      </Section>
      <AppCard />
      <ReminderSettings />
      <Section ref={preferences} title={t('settings.page.preferences')}>
        <PreferenceTabs
          key={tab && `${tab} ${visit}`}
          variant="page"
          defaultTab={tab}
          appearanceExtra={<AmbientSoundSettings />}
        />
      </Section>
      <Section title={t('settings.page.guide')}>
        <GuideCentre />
      </Section>
      <Section ref={data} title={t('settings.page.data')}>
        <DataRows />
      </Section>
    </Page>
  );
}

function show(card: HTMLElement | null): void {
  card?.scrollIntoView({ behavior: 'smooth', block: 'start' });
}

/** The cards above it still grow as their answers arrive, so the card is shown anew after each. */
function useArrivalAt(target: RefObject<HTMLElement | null> | undefined, visit: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same link may be followed twice
  useEffect(() => {
    const card = target?.current;
    if (!card?.parentElement) return;
    const growth = new ResizeObserver(() => show(card));
    growth.observe(card.parentElement);
    const end = (): void => {
      growth.disconnect();
      for (const move of OWN_MOVES) window.removeEventListener(move, end, true);
    };
    for (const move of OWN_MOVES) window.addEventListener(move, end, true);
    return end;
  }, [target, visit]);
}
