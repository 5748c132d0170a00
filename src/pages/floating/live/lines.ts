import type { MessageInstance } from 'antd/es/message/interface';
import type { SttErrorEvent } from '#shared/audio/capture';
import { MIC_RECOVERED_NOTICE_MS, parseMicIssue } from '#shared/audio/mic-issue';
import { parseSttStatus, withSttConnected, withSttStatus } from '#shared/interview/line-state';
import { t } from '#shared/text/i18n';
import { core, tryCore } from '../../frame/bridge';
import { type Live, together } from './live';

/** This failure isn't shown as an error: the microphone has a notice that says what to do. */
const MIC_FAILURE = 'INPUT_CAPTURE_FAILED';
const CONFIG_ERROR_SECONDS = 5;
const WARNING_SECONDS = 4;

/** Follows how capture and the recognition of both sides fare, and tells the user of failures. */
export function followLines(live: Live, messages: MessageInstance): () => void {
  return together(
    core().on('stt:status', (payload) => {
      const event = parseSttStatus(payload);
      if (!event) return;
      const { sttStatuses, sttConnected } = live.get();
      live.set({
        sttStatuses: withSttStatus(sttStatuses, event),
        sttConnected: withSttConnected(sttConnected, event),
      });
    }),
    core().on('stt:error', (error) => onError(live, messages, error)),
    core().on('audio:mic-issue', (payload) => {
      const event = parseMicIssue(payload);
      if (!event) return;
      live.set({ micIssue: event.issue });
      if (!event.issue && event.recovered)
        messages.success(t('floating.mic.recovered'), MIC_RECOVERED_NOTICE_MS / 1000);
    }),
    core().on('audio:interviewer-frames', ({ flowing }) => {
      if (flowing) live.set({ frames: 'flowing' });
      else noteStall(live);
    }),
  );
}

/**
 * Asks the core how the sound fares, since this page may have missed events before it listened.
 * What newer events have said meanwhile is kept.
 */
export async function askAudioState(live: Live): Promise<void> {
  const askedFor = live.get().interviewId;
  const audio = await tryCore('audio:state');
  // A page that has just opened had no interview when it asked, and may have learned of it by now.
  if (!audio || (askedFor && askedFor !== live.get().interviewId)) return;
  const { sttConnected, sttError, micIssue } = live.get();
  const error = audio.lastCaptureError;
  live.set({
    sttConnected: sttConnected || audio.sttConnected,
    sttError: sttError ?? (error?.code === MIC_FAILURE ? undefined : error?.message),
    micIssue: audio.micIssue ?? micIssue,
  });
  if (!audio.interviewerFramesFlowing) noteStall(live);
}

function onError(live: Live, messages: MessageInstance, error: SttErrorEvent): void {
  const { code, message, permission } = error;
  if (code === MIC_FAILURE) return;
  live.set({ sttError: message });
  if (code === 'STT_CONFIG') messages.error(message, CONFIG_ERROR_SECONDS);
  else messages.warning(message, WARNING_SECONDS);
  if (code.startsWith('PERMISSION_') && permission)
    void tryCore('permission:open-settings', permission);
}

function noteStall(live: Live): void {
  if (live.get().frames === 'flowing') live.set({ frames: 'stalled' });
}
