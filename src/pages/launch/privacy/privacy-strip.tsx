import { SafetyOutlined } from '@ant-design/icons';
import { Tooltip } from 'antd';
import { type ReactNode, useEffect, useState } from 'react';
import type { PrivacyKey, PrivacyLevel, PrivacyStatus } from '#shared/privacy/privacy-status';
import {
  overallLevel,
  type PrivacyBarMode,
  privacyItemAriaLabel,
  privacyItemHint,
  privacyItems,
  STRIP_KEYS,
} from '#shared/privacy/privacy-views';
import { t } from '#shared/text/i18n';
import { pageClock } from '../../frame/time/page-clock';
import { LevelDot, PrivacyIcon } from './privacy-marks';
import './privacy.css';

/** A pointer on its way to the window's buttons opens none. */
const PRIVACY_TOOLTIP_DELAY_MS = 400;

interface PrivacyStripProps {
  status: PrivacyStatus;
  /** The item whose panel is open. */
  active: PrivacyKey | null | undefined;
  mode?: PrivacyBarMode;
  size?: 'normal' | 'small';
  onPick(key: PrivacyKey): void;
}

/** The privacy status at a glance: a dot for each item, or one for all where there is no room. */
export function PrivacyStrip(props: PrivacyStripProps) {
  const { status, active, mode = 'full', size = 'normal', onPick } = props;
  const items = privacyItems(status, STRIP_KEYS);
  const { attentionCount } = status;
  const hints = items.map(privacyItemHint).join(t('privacy.buttons.hintSeparator'));
  return (
    <div className="qv-privacy-strip" data-mode={mode} data-size={size}>
      {mode === 'shield' ? (
        <StripButton
          label={t('privacy.buttons.ariaLabel', { hints })}
          icon={<SafetyOutlined aria-hidden />}
          level={overallLevel(items)}
          expanded={Boolean(active)}
          onClick={() => onPick('contentProtection')}
          tooltip={
            !active &&
            items.map((item) => (
              <div key={item.key}>
                <LevelDot level={item.level}>{privacyItemHint(item)}</LevelDot>
              </div>
            ))
          }
        />
      ) : (
        items.map((item) => (
          <StripButton
            key={item.key}
            label={privacyItemAriaLabel(item)}
            icon={mode === 'full' && <PrivacyIcon item={item} />}
            level={item.level}
            expanded={active === item.key}
            onClick={() => onPick(item.key)}
            tooltip={
              !active && (
                <>
                  {mode === 'dots' && <PrivacyIcon item={item} />} <b>{privacyItemHint(item)}</b>
                  <div>{t('privacy.buttons.clickHint')}</div>
                </>
              )
            }
          />
        ))
      )}
      {mode === 'full' && size === 'normal' && attentionCount > 0 && (
        <span className="qv-privacy-summary">
          {t('privacy.status.attentionCount', { attentionCount })}
        </span>
      )}
    </div>
  );
}

interface StripButtonProps {
  label: string;
  icon: ReactNode;
  level: PrivacyLevel;
  expanded: boolean;
  tooltip: ReactNode;
  onClick(): void;
}

function StripButton({ label, icon, level, expanded, tooltip, onClick }: StripButtonProps) {
  const [tip, setTip] = useState<'hidden' | 'coming' | 'shown'>('hidden');
  useEffect(() => {
    if (tip !== 'coming') return;
    const timer = pageClock.setTimeout(() => setTip('shown'), PRIVACY_TOOLTIP_DELAY_MS);
    return () => pageClock.clearTimeout(timer);
  }, [tip]);

  return (
    <Tooltip title={tooltip} open={tip === 'shown' && Boolean(tooltip)} placement="bottomRight">
      <button
        type="button"
        aria-label={label}
        aria-expanded={expanded}
        onClick={() => {
          setTip('hidden');
          onClick();
        }}
        onMouseEnter={() => setTip('coming')}
        onMouseLeave={() => setTip('hidden')}
        onFocus={({ target }) => target.matches(':focus-visible') && setTip('shown')}
        onBlur={() => setTip('hidden')}
      >
        {icon}
        <LevelDot level={level} />
      </button>
    </Tooltip>
  );
}
