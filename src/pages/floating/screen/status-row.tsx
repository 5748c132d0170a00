import { useEffect, useState } from 'react';
import { useShallow } from 'zustand/shallow';
import { GUIDE_ANCHORS } from '#shared/guides/anchors';
import {
  type FloatingPhase,
  floatingPhaseLabel,
  waveAnimated,
} from '#shared/interview/floating-phase';
import type { MeetingSoundStatus } from '#shared/interview/interviewer-silence';
import { type LineNotice, sttLineNotice } from '#shared/interview/line-state';
import { t } from '#shared/text/i18n';
import { core } from '../../frame/bridge';
import { LevelMeter } from '../../frame/widgets/meters';
import { StatusDot } from '../../frame/widgets/status-dot';
import type { Tone } from '../../frame/widgets/tone';
import { useLive, useLiveState } from '../live/live-context';
import { isConnecting, phaseInput, phaseOf } from '../live/phase';
import { idleSoundStatus, revealSilenceHint } from '../live/sound-check';
import type { LiveState } from '../live/state';
import { MicDot } from './mic-notices';
import { Wave } from './wave';

const PHASE_TONES: Record<FloatingPhase, Tone> = {
  none: 'neutral',
  idle: 'neutral',
  connecting: 'info',
  listening: 'info',
  understanding: 'info',
  generating: 'warning',
  done: 'success',
  paused: 'neutral',
  error: 'error',
};

/** These come and go with each sentence, and a screen reader would talk over the interviewer. */
const SILENT_PHASES: readonly FloatingPhase[] = ['idle', 'listening', 'done'];

const NOTICE_TONES: Record<LineNotice['tone'], Tone> = {
  error: 'error',
  warn: 'warning',
  info: 'info',
};

export function StatusRow() {
  const soundStatus = useLiveState(idleSoundStatus);
  const isSilent = useLiveState((state) => SILENT_PHASES.includes(phaseOf(state))) && !soundStatus;
  const notice = useLiveState(useShallow(statusNotice));
  return (
    <section
      className="qv-floating-status"
      aria-label={t('guide.live.statusTitle')}
      data-guide={GUIDE_ANCHORS.fwStatus}
    >
      <div className="qv-floating-phase" role="status" aria-live={isSilent ? 'off' : 'polite'}>
        {soundStatus ? <SoundCheckStatus status={soundStatus} /> : <PhaseStatusPill />}
      </div>
      <div
        className="qv-floating-notice"
        aria-live="polite"
        data-tone={notice && NOTICE_TONES[notice.tone]}
        title={notice?.text}
      >
        {notice?.text}
      </div>
      <MicDot />
      <Elapsed />
    </section>
  );
}

function statusNotice(state: LiveState): LineNotice | undefined {
  const { isDrained, sttStatuses, skipNotice } = state;
  // Recognition has stopped for good, whatever its lines said last.
  if (isDrained) return undefined;
  const line = sttLineNotice(sttStatuses, isConnecting(state));
  if (line || skipNotice?.kind !== 'incomplete') return line;
  return { tone: 'info', text: skipNotice.message };
}

function PhaseStatusPill() {
  const phase = useLiveState(phaseOf);
  const label = useLiveState((state) => floatingPhaseLabel(phaseOf(state), phaseInput(state)));
  const variant = phase === 'connecting' ? 'ring' : 'filled';
  return (
    <>
      {waveAnimated(phase) ? (
        <Wave animated />
      ) : (
        <StatusDot tone={PHASE_TONES[phase]} variant={variant} />
      )}
      {label}
    </>
  );
}

function SoundCheckStatus({ status }: { status: MeetingSoundStatus }) {
  const live = useLive();
  return (
    <>
      <StatusDot tone={status === 'heard' ? 'success' : 'neutral'} />
      {t(`floating.soundCheck.${status}`)}
      {status === 'checking' && <OutputLevelMeter />}
      {status === 'waiting' && (
        <button type="button" className="qv-text-button" onClick={() => revealSilenceHint(live)}>
          {t('floating.soundCheck.check')}
        </button>
      )}
    </>
  );
}

function OutputLevelMeter() {
  const [rms, setRms] = useState(0);
  useEffect(() => core().on('audio:output-level', (level) => setRms(level.rms)), []);
  // Speech is far below full scale: so it fills a good part of the bar.
  return <LevelMeter fraction={Math.sqrt(rms) * 4} width={72} height={4} />;
}

function Elapsed() {
  return (
    <span className="qv-floating-elapsed" role="timer">
      {useLiveState(({ elapsedText }) => elapsedText)}
    </span>
  );
}
