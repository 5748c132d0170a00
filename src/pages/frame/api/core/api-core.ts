import type { ProductEventBatch } from '#shared/api/system';
import { isRecord } from '#shared/is-record';
import { bindEndpoints, post } from '../call';
import { PRODUCT_EVENT_BATCH_MAX, sanitizeProductEvent } from '../product-events/schema';
import { AnswerStoppedError, isAnswerStopCode } from './api-error';
import { coreAccountEndpoints } from './endpoints/account';
import { coreInterviewEndpoints } from './endpoints/interviews';
import { coreJobEndpoints } from './endpoints/jobs';
import { coreKnowledgeEndpoints } from './endpoints/knowledge';
import { readSseData, type StreamEnd } from './event-stream';
import type { ApiTransport, CoreCall } from './transport';

const CORE_ENDPOINTS = {
  ...coreAccountEndpoints,
  ...coreInterviewEndpoints,
  ...coreKnowledgeEndpoints,
  ...coreJobEndpoints,
};

export type ApiCore = ReturnType<typeof createApiCore>;

/** The server's endpoints for any kind of client: what differs between them is the transport. */
export function createApiCore(transport: ApiTransport) {
  async function send(call: CoreCall): Promise<unknown> {
    if (call.wantsSpeech) return transport.binary(call);
    const reply = await transport.request(call);
    return call.check ? call.check(reply) : reply;
  }

  return {
    ...bindEndpoints(CORE_ENDPOINTS, send),

    /** Sends what the schema knows of the events; no request when that is nothing. */
    async sendProductEvents({ events, ...sender }: ProductEventBatch): Promise<unknown> {
      const known = events.flatMap((event) => sanitizeProductEvent(event) ?? []);
      if (known.length === 0) return null;
      const batch = { ...sender, events: known.slice(0, PRODUCT_EVENT_BATCH_MAX) };
      return send(post('/product-events', batch));
    },

    /** Hands over an answer as it is written. Fails with `AnswerStoppedError` when it is withheld. */
    async generateAnswer(
      body: object,
      onChunk: (chunk: string) => void,
      signal?: AbortSignal,
    ): Promise<StreamEnd> {
      const stream = await transport.stream(
        post('/ai/generate-answer', body, signal && { signal }),
      );
      let stopped: AnswerStoppedError | undefined;
      const end = await readSseData(stream, (event) => {
        if (!isRecord(event)) return undefined;
        const { chunk, isEnd, errorCode, message } = event;
        if (isEnd === true && isAnswerStopCode(errorCode)) {
          stopped = new AnswerStoppedError(errorCode, typeof message === 'string' ? message : '');
          return 'stop';
        }
        if (typeof chunk === 'string' && chunk !== '') onChunk(chunk);
        return isEnd === true ? 'stop' : undefined;
      });
      if (stopped) throw stopped;
      return end;
    },
  };
}
