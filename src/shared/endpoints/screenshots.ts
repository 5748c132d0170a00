import { form, post } from '#shared/api/call';
import { AI_TIMEOUT_MS } from '#shared/api/time-limits';

interface AnalysisRequest {
  image: Uint8Array;
  thumbnail: Uint8Array;
  interviewId: string;
}

const jpeg = (bytes: Uint8Array, fileName: string) => ({
  file: new Blob([bytes], { type: 'image/jpeg' }),
  fileName,
});

/** Only the core asks these. */
export const screenshotEndpoints = {
  /** Its reply is a stream of `data:` records: the question, the answer in pieces, the end. */
  analyze: ({ image, thumbnail, interviewId }: AnalysisRequest, signal: AbortSignal) =>
    post(
      '/ai/analyze-screenshot',
      form({
        image: jpeg(image, 'screenshot.jpg'),
        thumbnail: jpeg(thumbnail, 'thumbnail.jpg'),
        interviewId,
      }),
      { timeoutMs: AI_TIMEOUT_MS, signal },
    ),
};
