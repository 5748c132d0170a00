import { DownOutlined, UpOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { Fragment } from 'react';
import { PRIVACY_COPY, type PrivacyKey, type PrivacyStatus } from '#shared/privacy/privacy-status';
import { privacyItems, STARTUP_KEYS, STRIP_KEYS } from '#shared/privacy/privacy-views';
import { t } from '#shared/text/i18n';
import { Note } from '../../frame/widgets/note';
import { LevelDot } from './privacy-marks';
import { type PrivacyControls, PrivacyRow } from './privacy-row';
import { ScreenRelaunchHintRow } from './relaunch-hints';
import './privacy.css';

const LEGEND = ['on', 'off', 'attention'] as const;

interface PrivacyPanelProps extends PrivacyControls {
  status: PrivacyStatus;
  highlight?: PrivacyKey | null | undefined;
  compact?: boolean;
  title?: string;
  startupOpen?: boolean;
  /** Without it, the group of what happens at start-up is left out. */
  onToggleStartup?: () => void;
  footerLeft: string;
  moreLabel?: string;
  onMore(): void;
  relaunchHint?: boolean;
}

/** Every item of the strip with its control. Whoever opens it places it and closes it. */
export function PrivacyPanel({
  status,
  highlight,
  compact = false,
  title = t('privacy.strip.title'),
  startupOpen = false,
  onToggleStartup,
  footerLeft,
  moreLabel = t('privacy.strip.allSettings'),
  onMore,
  relaunchHint,
  ...controls
}: PrivacyPanelProps) {
  const startup = privacyItems(status, STARTUP_KEYS);
  const startupSummary = startup
    .map(
      ({ label, level }) =>
        `${label} ${t(level === 'on' ? 'privacy.state.onShort' : 'privacy.state.offShort')}`,
    )
    .join(' · ');

  return (
    <div className="qv-privacy-panel" role="dialog" aria-label={title} data-compact={compact}>
      <div className="qv-privacy-panel-head">
        <strong>{title}</strong>
        {LEGEND.map((level) => (
          <LevelDot key={level} level={level}>
            {t(`privacy.legend.${level}`)}
          </LevelDot>
        ))}
        {controls.readOnly && <Note tone="warning">{PRIVACY_COPY.readOnlyDuringInterview}</Note>}
      </div>
      <div className="qv-privacy-panel-rows">
        {privacyItems(status, STRIP_KEYS).map((item) => (
          <Fragment key={item.key}>
            <PrivacyRow
              item={item}
              variant={compact ? 'compact' : 'panel'}
              hideDescription={compact}
              highlight={item.key === highlight}
              {...controls}
            />
            {relaunchHint && item.key === 'systemAudio' && item.level === 'attention' && (
              <ScreenRelaunchHintRow />
            )}
          </Fragment>
        ))}
        {onToggleStartup && (
          <button
            type="button"
            className="qv-privacy-group"
            aria-expanded={startupOpen}
            onClick={onToggleStartup}
          >
            <strong>{t('privacy.settings.groupStartup')}</strong>
            <span>{startupSummary}</span>
            {startupOpen ? <UpOutlined aria-hidden /> : <DownOutlined aria-hidden />}
          </button>
        )}
        {startupOpen &&
          startup.map((item) => <PrivacyRow key={item.key} item={item} {...controls} />)}
      </div>
      <div className="qv-privacy-panel-foot">
        <span>{footerLeft}</span>
        <Button type="link" size="small" onClick={onMore}>
          {moreLabel}
        </Button>
      </div>
    </div>
  );
}
