/*
 * Checks which of several reports `requestAudioPreview` gives: the start's own error, then the
 * last one of the capture, then a general one.
 */
import { expect, test } from 'vitest';
import type { AppBridge } from '#shared/bridge/app-bridge';
import { requestAudioPreview } from './audio-preview';

/**
 * A blank message counts as no error, which is why the third case falls through to 'BEFORE'.
 */
const error = (code: string, message = '打不开') => ({ kind: 'output', code, message });

test.each([
  [{ ok: true }, { lastCaptureError: null }, undefined],
  [{ ok: true, error: error('NOW') }, { lastCaptureError: error('BEFORE') }, 'NOW'],
  [{ ok: true, error: error('NOW', ' ') }, { lastCaptureError: error('BEFORE') }, 'BEFORE'],
  [{ ok: false }, null, 'PREVIEW_START'],
  [null, { lastCaptureError: error('BEFORE') }, 'PREVIEW_START'],
])('a start answered %j, with the state %j, fails as %s', async (answer, state, code) => {
  // Null stands for a call that fails: it becomes a rejected promise.
  const invoke = async (name: string) =>
    (name === 'audio:state' ? state : answer) ?? Promise.reject(new Error('no handler'));
  const devices = { inputUid: '', outputUid: '' };
  expect((await requestAudioPreview(invoke as AppBridge['invoke'], devices))?.code).toBe(code);
});
