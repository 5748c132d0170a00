import { form, post } from '#shared/api/call';
import { AI_TIMEOUT_MS, NO_TIME_LIMIT, uploadTimeMs } from '#shared/api/time-limits';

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
  /**
   * Its reply is a stream of `data:` records: the question, the answer in pieces, the end. It may
   * be long, but not silent. The first silence lasts while the picture is on its way.
   */
  analyze: ({ image, thumbnail, interviewId }: AnalysisRequest, signal: AbortSignal) =>
    post(
      '/ai/analyze-screenshot',
      form({
        image: jpeg(image, 'screenshot.jpg'),
        thumbnail: jpeg(thumbnail, 'thumbnail.jpg'),
        interviewId,
      }),
      {
        timeoutMs: NO_TIME_LIMIT,
        idleMs: AI_TIMEOUT_MS + uploadTimeMs(image.byteLength),
        signal,
      },
    ),
};
