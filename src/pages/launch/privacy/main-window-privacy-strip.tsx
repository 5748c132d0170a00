import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import type { PrivacyKey } from '#shared/privacy/privacy-status';
import { t } from '#shared/text/i18n';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { useUpdateStore } from '../../frame/stores/update-store';
import { PrivacyPanel } from './privacy-panel';
import { PrivacyStrip } from './privacy-strip';
import { usePrivacyActions } from './use-privacy-actions';
import { usePrivacyStatus } from './use-privacy-status';

/** The strip in the title bar, and the panel that drops from it. */
export function MainWindowPrivacyStrip() {
  const { status, refresh } = usePrivacyStatus();
  const handlers = usePrivacyActions(refresh);
  const navigate = useNavigate();
  const interviewActive = useUpdateStore((updates) => updates.interviewActive);
  const checksFirst = usePreferencesStore(({ interview }) => interview.preflightCheck);
  const [picked, setPicked] = useState<PrivacyKey | null>(null);
  const [startupOpen, setStartupOpen] = useState(false);
  const anchor = useRef<HTMLDivElement>(null);
  useDismissal(anchor, picked !== null, () => setPicked(null));

  function pick(key: PrivacyKey): void {
    setPicked(key === picked ? null : key);
    if (key !== picked) void refresh();
  }

  if (!status) return null;
  const state = t(checksFirst ? 'privacy.state.on' : 'privacy.state.off');
  return (
    <div ref={anchor} className="qv-privacy-anchor">
      <PrivacyStrip status={status} active={picked} onPick={pick} />
      {picked && (
        <PrivacyPanel
          status={status}
          highlight={picked}
          readOnly={interviewActive}
          startupOpen={startupOpen}
          onToggleStartup={() => setStartupOpen(!startupOpen)}
          footerLeft={t('privacy.strip.preflight', { state })}
          onMore={() => {
            setPicked(null);
            void navigate('/settings?section=privacy');
          }}
          relaunchHint
          {...handlers}
        />
      )}
    </div>
  );
}

/** A press beside the strip and its panel closes that; so does Escape, which leads back to the strip. */
function useDismissal(anchor: RefObject<HTMLElement | null>, isOpen: boolean, onClose: () => void) {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    const element = anchor.current;
    if (!isOpen || !element) return;
    const onPress = (event: MouseEvent): void => {
      if (!event.composedPath().includes(element)) close();
    };
    const onKey = ({ key }: KeyboardEvent): void => {
      if (key !== 'Escape') return;
      if (element.contains(document.activeElement)) {
        element.querySelector<HTMLElement>('[aria-expanded=true]')?.focus();
      }
      close();
    };
    document.addEventListener('mousedown', onPress);
    document.addEventListener('keydown', onKey);
    return () => {
      document.removeEventListener('mousedown', onPress);
      document.removeEventListener('keydown', onKey);
    };
  }, [anchor, isOpen]);
}
