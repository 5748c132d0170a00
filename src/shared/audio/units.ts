/** Whatever rate a device has, everything behind the resampler works at this one. */
export const SAMPLE_RATE = 16_000;
export const SAMPLES_PER_MS = SAMPLE_RATE / 1000;

/** What the speech-activity model judges at once: 32 ms. */
export const VAD_WINDOW_SAMPLES = 512;
/** What goes to recognition at once: 100 ms. */
export const FRAME_SAMPLES = 1600;
/** What the native echo processor measures at once: 20 ms. */
export const ACOUSTIC_FRAME_SAMPLES = 320;

/** The 16-bit sample that stands for a level of 1. */
export const FULL_SCALE = 32_768;

/** What nearly every device delivers: assumed of one that doesn't say. */
export const FALLBACK_DEVICE_RATE = 48_000;
