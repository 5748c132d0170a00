/** Above the noise of an open microphone, and of an idle output, where 1 is full scale. */
const AUDIO_INPUT_PEAK_THRESHOLD = 0.003;
const AUDIO_OUTPUT_PEAK_THRESHOLD = 0.0015;

export interface AudioPeaks {
  inputPeak: number;
  outputPeak: number;
}

export function audioTestPassed({ inputPeak, outputPeak }: AudioPeaks): boolean {
  return inputPeak > AUDIO_INPUT_PEAK_THRESHOLD && outputPeak > AUDIO_OUTPUT_PEAK_THRESHOLD;
}

/** Dormant: nothing calls it. */
export function meetingAudioNeeded(facts: { audioOk: boolean; interviewCount: number }): boolean {
  return !facts.audioOk && facts.interviewCount === 0;
}

export function windowsTestResult(outputPeak: number): 'ok' | 'miss' {
  return outputPeak > AUDIO_OUTPUT_PEAK_THRESHOLD ? 'ok' : 'miss';
}

/**
 * macOS doesn't capture an application's own sound, so no test tone can prove more than this.
 * Dormant: nothing calls it.
 */
export function macResult(facts: { screenGranted: boolean; previewError: unknown }): 'ok' | 'miss' {
  return facts.screenGranted && !facts.previewError ? 'ok' : 'miss';
}
