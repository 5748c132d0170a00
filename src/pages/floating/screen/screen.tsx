import { type CSSProperties, type ReactNode, useRef } from 'react';
import { useSearchParams } from 'react-router-dom';
import { PHONE_PAIR_ENABLED } from '#shared/interview/phone-pair';
import { t } from '#shared/text/i18n';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { ImageLightboxSlot } from '../../frame/widgets/image-lightbox';
import { AnswerPane } from '../answer/answer-pane';
import { SelectionPopup } from '../answer/selection-popup';
import { AutoCaptureCountdown } from '../layers/auto-capture-countdown';
import { EndQuestion, ExpiryDialog } from '../layers/end-dialogs';
import { PhonePairing } from '../layers/phone-pairing';
import { FloatingSettingsDrawer } from '../layers/settings-drawer';
import { Toast } from '../layers/toast';
import { useLive, useLiveState } from '../live/live-context';
import { phaseOf } from '../live/phase';
import { KnowledgeRegion } from '../operations/knowledge-region';
import { QuestionList } from '../questions/question-list';
import { ManualInput } from '../transcript/manual-input';
import { TranscriptPanel } from '../transcript/transcript-panel';
import { GuidedTop } from './guided-top';
import { MicBanner } from './mic-notices';
import { ShortcutBar } from './shortcut-bar';
import { SplitView } from './split-view';
import { StatusRow } from './status-row';
import { useWindowKeys } from './use-window-keys';
import './screen.css';
import './bars.css';

/** Below this, the desktop shows through enough to compete with the words. */
const SEE_THROUGH_BELOW = 0.85;

/** The window beside the meeting. Each region reads what it shows, so a new word redraws only its own. */
export function Screen() {
  const input = useRef<HTMLInputElement>(null);
  const focusInput = () => input.current?.focus();
  useWindowKeys();
  return (
    <Glass>
      <GuidedTop>
        <StatusRow />
        <MicBanner />
      </GuidedTop>
      <SplitView
        left={
          <>
            <TranscriptPanel onWordAdded={focusInput} />
            <ManualInput ref={input} />
          </>
        }
        top={<QuestionList />}
        bottom={<AnswerPane onManualInput={focusInput} />}
      />
      <KnowledgeRegion />
      <ShortcutBar />

      <AutoCaptureCountdown />
      {PHONE_PAIR_ENABLED && <PhonePairing />}
      <Lightbox />
      <FloatingSettingsDrawer />
      <ExpiryDialog />
      <SelectionPopup />
      <Toast />
      <EndQuestion />
    </Glass>
  );
}

function Glass({ children }: { children: ReactNode }) {
  const appearance = usePreferencesStore((preferences) => preferences.appearance);
  const phase = useLiveState(phaseOf);
  const [route] = useSearchParams();
  // Otherwise the whole window is translucent already.
  const opacity = route.get('bg') === 'window' ? 1 : appearance.backgroundOpacity;
  const style = {
    '--qv-floating-opacity': opacity,
    fontSize: appearance.fontSize,
    lineHeight: appearance.lineHeight,
    filter: appearance.brightness < 1 ? `brightness(${appearance.brightness})` : undefined,
  } as CSSProperties;
  return (
    <div
      className="qv-floating"
      data-phase={phase}
      data-see-through={opacity < SEE_THROUGH_BELOW}
      style={style}
    >
      {children}
    </div>
  );
}

function Lightbox() {
  const live = useLive();
  return (
    <ImageLightboxSlot
      src={useLiveState(({ lightboxSrc }) => lightboxSrc)}
      alt={t('floating.window.screenshotOriginal')}
      onClose={() => live.set({ lightboxSrc: undefined })}
    />
  );
}
