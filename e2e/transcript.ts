import type { Page } from 'playwright-core';
import type { TranscriptEvent } from '#shared/recognition/transcript-event';
import { INTERVIEW, type Speaker } from '../stand-ins/capture/interview';

export const linesOf = (who: Speaker) =>
  INTERVIEW.filter(({ speaker }) => speaker === who).map(({ text }) => text);

/** What the core tells the floating window: the finished sentences, and the newest partial. */
export async function followTranscript(floating: Page) {
  const heard = { interviewer: [] as string[], me: [] as string[], partial: '' };
  await floating.exposeFunction('onTranscript', (event: TranscriptEvent) => {
    if (event.type === 'partial' && event.speaker === 'interviewer') heard.partial = event.text;
    if (event.type === 'sentence' && event.sentence.text) {
      heard[event.speaker].push(event.sentence.text);
    }
  });
  await floating.evaluate(() => {
    window.appBridge.on('stt:transcript', (event) => {
      if (event.type === 'drain') void window.appBridge.invoke('interview:drained', event);
      else Reflect.get(window, 'onTranscript')(event);
    });
  });
  return heard;
}
