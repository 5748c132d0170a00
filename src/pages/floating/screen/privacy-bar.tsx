import { useEffect, useState } from 'react';
import type { PrivacyKey, PrivacyStatus } from '#shared/privacy/privacy-status';
import {
  floatingBarMode,
  floatingPrivacyAction,
  privacyItems,
} from '#shared/privacy/privacy-views';
import { t } from '#shared/text/i18n';
import { isWithin, useWindowEvent } from '../../frame/dom-events';
import { PrivacyPanel, PrivacyStrip, privacyToggles, usePrivacyStatus } from '../../launch/index';
import { useLive, useLiveState } from '../live/live-context';
import { openSettings } from '../live/panels';
import { useEscapeFirst } from './dom';

/** Whether the window is hidden from the shared screen and both sides can be heard, at a glance. */
export function FloatingPrivacyBar() {
  const { status, refresh } = usePrivacyStatus();
  return status && <Bar status={status} refresh={refresh} />;
}

function Bar({ status, refresh }: { status: PrivacyStatus; refresh: () => void }) {
  const live = useLive();
  const openItem = useLiveState(({ privacyItem }) => privacyItem);
  const [mode, setMode] = useState(() => floatingBarMode(window.innerWidth));
  const open = (privacyItem?: PrivacyKey) => live.set({ privacyItem });
  const isHidden = privacyItems(status, ['contentProtection']).some(({ level }) => level === 'on');
  const leaveFor = (tab?: 'audio') => {
    open();
    openSettings(live, tab);
  };

  useWindowEvent('resize', () => setMode(floatingBarMode(window.innerWidth)));
  useWindowEvent(
    'mousedown',
    ({ target }) => openItem && !isWithin(target, '.qv-pv-floating') && open(),
    { first: true },
  );
  useEscapeFirst(() => {
    if (openItem) open();
    return openItem !== undefined;
  });
  useEffect(() => {
    if (openItem) refresh();
  }, [openItem, refresh]);

  return (
    <div className="qv-pv-strip-root qv-pv-floating">
      <PrivacyStrip
        status={status}
        active={openItem}
        mode={mode}
        size="small"
        onPick={(key) => open(key === openItem ? undefined : key)}
      />
      {openItem && (
        <PrivacyPanel
          compact
          status={status}
          highlight={mode === 'shield' ? undefined : openItem}
          title={t('privacy.floatingBar.title')}
          footerLeft={isHidden ? t('privacy.floatingBar.hiddenNote') : ''}
          moreLabel={t('privacy.floatingBar.moreSettings')}
          actionFor={floatingPrivacyAction}
          onMore={() => leaveFor()}
          onButton={() => leaveFor('audio')}
          {...privacyToggles(refresh)}
        />
      )}
    </div>
  );
}
