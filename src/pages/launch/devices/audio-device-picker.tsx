/*
 * Draws the microphone and output rows with their selects, live meters and problems, and leaves
 * the work to one `DevicePreview`. The state flows one way: the preview writes to its store, and
 * each component picks the smallest part it needs, so that frequent levels redraw little. What is
 * chosen comes from the preferences instead, and clicks go back to the preview as `choose`,
 * `refresh` and `testOutput`. The preview runs from mount to unmount.
 */
import { AudioOutlined, ReloadOutlined, SoundOutlined } from '@ant-design/icons';
import { Button, Select, Tooltip } from 'antd';
import {
  type ReactNode,
  type Ref,
  useEffect,
  useId,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { useStore } from 'zustand';
import type { DeviceKind } from '#shared/audio/capture';
import { meterFraction, shownLevel } from '#shared/audio/level-display';
import { t } from '#shared/text/i18n';
import { onMac } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { pageClock } from '../../frame/time/page-clock';
import { Card } from '../../frame/widgets/card';
import { FieldError } from '../../frame/widgets/field';
import { LevelMeter } from '../../frame/widgets/meters';
import { Note } from '../../frame/widgets/note';
import { useAudioOkMark } from '../../guides/index';
import { DevicePreview, isMissing } from './device-preview';
import { NoAudioPermissionBanner } from './no-audio-banner';
import './devices.css';

/** Below this, nothing is playing. */
const SILENT_OUTPUT_RMS = 0.001;

/** A card of a page, or the bare rows for the floating window's drawer. */
export type PickerVariant = 'page' | 'popover';

export interface AudioDevicePickerHandle {
  /** For when somebody else has used the capture, or has mended what kept it from running. */
  refresh(): void;
  scrollIntoView(): void;
}

interface AudioDevicePickerProps {
  ref?: Ref<AudioDevicePickerHandle>;
  variant?: PickerVariant;
}

/** Chooses the microphone and the output that an interview listens to, with their live levels. */
export function AudioDevicePicker({ ref, variant = 'page' }: AudioDevicePickerProps) {
  const markAudioOk = useAudioOkMark();
  // Made once for each mounted picker. The popover passes no callback, so loud levels on both
  // sides do not mark the audio as passed there.
  const [preview] = useState(
    () => new DevicePreview(pageClock, variant === 'page' ? markAudioOk : undefined),
  );
  // `start` returns its own ending, which React runs on unmount; without it the capture and the
  // listeners would outlive the picker.
  useEffect(() => preview.start(), [preview]);
  const element = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => ({
    refresh: () => void preview.refresh(),
    scrollIntoView() {
      // Focus goes first and without scrolling, as the browser's own jump to the focused field
      // would spoil the smooth scroll that follows.
      element.current
        ?.querySelector<HTMLElement>('[data-kind=output] input')
        ?.focus({ preventScroll: true });
      element.current?.scrollIntoView({ behavior: 'smooth', block: 'center' });
    },
  }));

  // True just while both lists are empty. A refresh with devices already listed keeps the rows in
  // place, so the select and the focus in it are not lost.
  const isDetecting = useStore(
    preview.store,
    ({ isListing, devices }) => isListing && devices.input.length + devices.output.length === 0,
  );
  const isPlaying = useStore(preview.store, ({ test }) => test.kind === 'playing');
  // With an error on show, silence has an explanation already, and the banner about permission
  // would mislead.
  const hearsNothing = useStore(
    preview.store,
    ({ levels, error }) => levels.hearsNothing && !error,
  );

  const rows = (
    <div ref={element} className="qv-devices" data-variant={variant}>
      {isDetecting ? (
        <Note role="status">{t('audio.picker.detecting')}</Note>
      ) : (
        <>
          <DeviceRow preview={preview} kind="input" icon={<AudioOutlined aria-hidden />} />
          <DeviceRow preview={preview} kind="output" icon={<SoundOutlined aria-hidden />}>
            <Tooltip title={t('audio.picker.previewTitle')}>
              <Button loading={isPlaying} onClick={() => preview.testOutput()}>
                {t('audio.picker.preview')}
              </Button>
            </Tooltip>
          </DeviceRow>
        </>
      )}
      {hearsNothing && <NoAudioPermissionBanner />}
    </div>
  );
  return variant === 'page' ? <Card title={t('audio.picker.title')}>{rows}</Card> : rows;
}

interface SideProps {
  preview: DevicePreview;
  kind: DeviceKind;
}

interface DeviceRowProps extends SideProps {
  icon: ReactNode;
  children?: ReactNode;
}

function DeviceRow({ preview, kind, icon, children }: DeviceRowProps) {
  const id = useId();
  const devices = useStore(preview.store, (state) => state.devices[kind]);
  // Gives `false` for an error of the other side, so each row shows its own problem alone.
  const error = useStore(
    preview.store,
    (state) => state.error?.kind === kind && state.error.message,
  );
  const uid = usePreferencesStore(({ audio }) => audio[`${kind}DeviceUid`]);
  // The name saved with the choice. It is what still names a device that has dropped out of the
  // list.
  const chosenName = usePreferencesStore(({ audio }) => audio[`${kind}Label`]);
  // Undefined both for the default and for a chosen device that is not listed. The select then
  // shows the default entry, whose value is the empty string, while the stored choice stays as it
  // was. With no devices at all its value is null, which brings up the placeholder.
  const usedUid = devices.find((device) => device.uid === uid)?.uid;
  const label = t(`audio.picker.${kind}`);
  const refreshLabel = t('audio.device.refresh', { label });
  const name = devices.find(({ isDefault }) => isDefault)?.name ?? t('audio.device.noneParen');
  const roleName = t(kind === 'input' ? 'audio.picker.micName' : 'audio.picker.outputName');
  const replacement = t(`audio.picker.${kind}Fallback`, { name: chosenName || roleName });
  // An error from the preview outranks the notice that the default has stepped in. If 'headset' is
  // stored and just 'built-in' is listed, the notice shows; with nothing listed it does not.
  const problem = error || (isMissing(uid, devices) && replacement);

  return (
    <div className="qv-device" data-kind={kind}>
      <label htmlFor={id}>
        {icon}
        <strong>{label}</strong>
        {t(`audio.picker.${kind}Role`)}
      </label>
      <div className="qv-device-controls">
        <Select
          id={id}
          value={devices.length > 0 ? (usedUid ?? '') : null}
          placeholder={t('audio.device.none')}
          options={[
            {
              value: '',
              label: t('audio.device.defaultWith', { name }),
              className: 'qv-device-default',
            },
            ...devices.map((device) => ({ value: device.uid, label: device.name })),
          ]}
          // Also the same one again, which opens a device that was pulled out and put back.
          onSelect={(chosen) =>
            preview.choose(kind, devices.find((one) => one.uid === chosen) ?? null)
          }
        />
        <DeviceMeter preview={preview} kind={kind} />
        <Tooltip title={refreshLabel}>
          <Button
            type="text"
            aria-label={refreshLabel}
            icon={<ReloadOutlined aria-hidden />}
            onClick={() => preview.refresh()}
          />
        </Tooltip>
        {children}
      </div>
      {problem && <FieldError>{problem}</FieldError>}
      {kind === 'output' && (
        <OutputNote preview={preview} usedUid={usedUid} isBelowProblem={Boolean(problem)} />
      )}
    </div>
  );
}

/** By itself, since it is drawn twenty times a second. */
function DeviceMeter({ preview, kind }: SideProps) {
  // The selector returns the finished fraction, so levels that come to the same fraction cause no
  // redraw.
  const fraction = useStore(preview.store, ({ levels }) => meterFraction(levels[kind]));
  return <LevelMeter fraction={fraction} label={t(`audio.picker.${kind}`)} width="100%" />;
}

interface OutputNoteProps {
  preview: DevicePreview;
  usedUid: string | undefined;
  /** Only what a test has shown is worth a second line. */
  isBelowProblem: boolean;
}

/**
 * Picks one line below the output: the result of a test first, then nothing if a problem is
 * already shown, then the running test, and last a hint about the level.
 */
function OutputNote({ preview, usedUid, isBelowProblem }: OutputNoteProps) {
  const test = useStore(preview.store, (state) => state.test);
  // Strictly below the limit: a shown level of 0.0005 is silent, one of exactly 0.001 is not.
  // Selecting the boolean redraws the note when the limit is crossed, not with each level.
  const isSilent = useStore(
    preview.store,
    ({ levels }) => shownLevel(levels.output) < SILENT_OUTPUT_RMS,
  );
  // A result holds for the output it was tried on. After a test on 'headset', choosing 'built-in'
  // makes the two uids differ and the hint returns. For the default both are undefined and match.
  if (test.kind === 'played' && test.uid === usedUid) {
    return (
      <Note role="status" tone={test.wasCaptured ? 'success' : 'warning'}>
        {test.text}
      </Note>
    );
  }
  if (isBelowProblem) return null;
  if (test.kind === 'playing') return <Note role="status">{t('audio.picker.previewPlaying')}</Note>;
  // On a Mac the hint does not depend on the level.
  if (onMac()) return <Note>{t('audio.picker.levelHintOthers')}</Note>;
  return <Note>{t(isSilent ? 'audio.picker.levelHintZero' : 'audio.picker.levelMoving')}</Note>;
}
