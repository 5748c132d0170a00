import { Button, Radio } from 'antd';
import { useId } from 'react';
import { useNavigate } from 'react-router-dom';
import { FILING_NUMBER, PRIVACY_URL, TERMS_URL } from '#shared/deployment-settings';
import { APP_DISPLAY_NAME } from '#shared/text/app-display-name';
import { t } from '#shared/text/i18n';
import { listedChanges } from '#shared/updates/release-notes';
import { VALID_POLICIES } from '#shared/updates/update-state';
import { useFeedbackEntry } from '../../feedback/index';
import { BRAND_SLOGAN } from '../../frame/brand-slogan';
import { tryCore } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { pageClock } from '../../frame/time/page-clock';
import { Card } from '../../frame/widgets/card';
import { LogoMark } from '../../frame/widgets/logo-mark';
import { OutsideLink } from '../../frame/widgets/outside-link';
import { Page } from '../../frame/widgets/page';
import { Notes } from '../notes';
import { useBuildFact } from '../use-build-fact';
import './about-page.css';
import { platformLabel } from './about-model';
import { AboutUpdatePanel } from './update-panel';

const POLICY_LABELS = {
  auto: 'update.about.modeAuto',
  'check-only': 'update.about.modeCheckOnly',
  off: 'update.about.modeOff',
} as const;

export function AboutPage() {
  const runningVersion = useBuildFact('app:version');
  const system = useBuildFact('update:system');
  const version = runningVersion || '—';
  const label = system && platformLabel(system);
  return (
    <Page width={720} className="qv-about">
      <header className="qv-about-head">
        <LogoMark size={64} />
        <div>
          <h1>{APP_DISPLAY_NAME}</h1>
          <p>{t('update.about.versionLine', { version, platform: label ? ` · ${label}` : '' })}</p>
          <p>{BRAND_SLOGAN}</p>
        </div>
      </header>
      <Card className="qv-about-card">
        <AboutUpdatePanel runningVersion={runningVersion} />
        <PolicyChoice isManual={system?.platform === 'win32'} />
        <Changes version={version} />
      </Card>
      <Footer />
    </Page>
  );
}

/** The choice moves when the core has taken it. */
function PolicyChoice({ isManual }: { isManual: boolean }) {
  const policy = usePreferencesStore((store) => store.autoUpdate.policy);
  const titleId = useId();
  return (
    <section>
      <h2 id={titleId}>{t('update.about.autoUpdate')}</h2>
      <Radio.Group
        className="qv-about-policies"
        aria-labelledby={titleId}
        value={policy}
        options={VALID_POLICIES.map((value) => ({ value, label: t(POLICY_LABELS[value]) }))}
        onChange={({ target }) => void tryCore('update:set-policy', { mode: target.value })}
      />
      {isManual && <p className="qv-update-hint">{t('update.about.windowsManual')}</p>}
    </section>
  );
}

function Changes({ version }: { version: string }) {
  const entry = useBuildFact('update:release-notes');
  const items = listedChanges(entry?.markdown ?? '');
  return (
    <section>
      <div className="qv-about-release">
        <h2>{t('update.about.releaseNotes')}</h2>
        <span>{entry?.date ? `v${version} (${entry.date})` : `v${version}`}</span>
      </div>
      <Notes
        blocks={[
          items.length > 0
            ? { kind: 'list', items }
            : { kind: 'paragraph', text: t('update.about.noNotes') },
        ]}
      />
    </section>
  );
}

function Footer() {
  const feedback = useFeedbackEntry();
  const navigate = useNavigate();
  const owner = `© ${new Date(pageClock.now()).getFullYear()} ${APP_DISPLAY_NAME}`;
  return (
    <footer className="qv-about-foot">
      <span>{FILING_NUMBER ? `${owner} · ${FILING_NUMBER}` : owner}</span>
      <OutsideLink href={TERMS_URL}>{t('settings.about.terms')}</OutsideLink>
      <OutsideLink href={PRIVACY_URL}>{t('settings.about.privacy')}</OutsideLink>
      <Button
        type="link"
        size="small"
        onClick={() =>
          feedback.enabled ? feedback.open({ source: 'about' }) : navigate('/feedback')
        }
      >
        {t('settings.about.feedback')}
      </Button>
    </footer>
  );
}
