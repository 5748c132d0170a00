import {
  MinusOutlined,
  QuestionCircleOutlined,
  ScissorOutlined,
  SettingOutlined,
} from '@ant-design/icons';
import { GUIDE_ANCHORS } from '#shared/guides/anchors';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { tryCore } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { LogoMark } from '../../frame/widgets/logo-mark';
import { askToEnd } from '../live/ending';
import { useLive, useLiveState } from '../live/live-context';
import { toggleHelp, toggleSettings } from '../live/panels';
import { startScreenshot } from '../live/screenshots';
import { FloatingPrivacyBar } from './privacy-bar';
import { QuietButton } from './quiet-button';
import { useShortcutNames } from './use-shortcut-names';

/** `guideWaits`: the guide was interrupted, and can be taken up again from the help. */
export function TitleBar({ guideWaits }: { guideWaits: boolean }) {
  const live = useLive();
  const job = useLiveState(({ position, roundName }) => joinPresent([position, roundName]));
  const panel = useLiveState((state) => state.panel);
  const hasInterview = useLiveState(({ interviewState }) => interviewState !== 'none');
  const isNew = usePreferencesStore(({ screenshot }) => screenshot.showHintOnFirstUse);
  const keysOf = useShortcutNames();
  return (
    <header className="qv-floating-title-bar">
      <LogoMark size={16} />
      <h1>Quorvel</h1>
      <span className="qv-floating-job" title={job}>
        {job}
      </span>
      <div className="qv-floating-tools">
        <FloatingPrivacyBar />
        <span className="qv-floating-separator" />
        <QuietButton
          icon={<ScissorOutlined />}
          label={t('floating.toolbar.screenshot')}
          title={t('floating.toolbar.screenshotTip', { shortcut: keysOf('screenshotSelect') })}
          data-guide={GUIDE_ANCHORS.fwScreenshot}
          data-dot={isNew}
          onClick={(event) => startScreenshot(event.shiftKey)}
        />
        <QuietButton
          icon={<QuestionCircleOutlined />}
          label={t('floating.toolbar.help')}
          aria-pressed={panel === 'help'}
          data-guide={GUIDE_ANCHORS.fwHelp}
          data-dot={guideWaits}
          onClick={() => toggleHelp(live, 'button')}
        />
        <QuietButton
          icon={<SettingOutlined />}
          label={t('floating.toolbar.settings')}
          aria-pressed={panel === 'settings'}
          data-guide={GUIDE_ANCHORS.fwSettings}
          onClick={() => toggleSettings(live)}
        />
        <QuietButton
          icon={<MinusOutlined />}
          label={t('floating.toolbar.hide')}
          data-guide={GUIDE_ANCHORS.fwHide}
          onClick={() => void tryCore('floating:hide')}
        />
        <QuietButton
          className="qv-floating-end"
          disabled={!hasInterview}
          data-guide={GUIDE_ANCHORS.fwEnd}
          onClick={() => askToEnd(live)}
        >
          {t('floating.toolbar.end')}
        </QuietButton>
      </div>
    </header>
  );
}
