/** The end of the window before, which the speech model hears in front of each window. */
export const VAD_CONTEXT = 64;
export const VAD_STATE_SHAPE = [2, 1, 128];
export const VAD_STATE_SIZE = 256;

/** The two models, as the worker runs them. */
export interface Models {
  /** Takes the context and one window, and what the model remembers of the windows before. */
  speech(input: Float32Array, state: Float32Array): Promise<{ prob: number; state: Float32Array }>;
  /** Takes log-mel features. */
  endOfTurn(features: Float32Array): Promise<number>;
}
