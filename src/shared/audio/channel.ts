/** The two sides of an interview: the system's sound output, and the microphone. */
export const STT_CHANNELS = ['interviewer', 'me'] as const;

export type SttChannel = (typeof STT_CHANNELS)[number];
