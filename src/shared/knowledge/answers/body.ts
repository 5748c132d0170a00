import * as v from 'valibot';
import { isApiFailure } from '#shared/api/failure';
import type { RawReply } from '#shared/api/raw-reply';
import { demand, readReply } from '#shared/knowledge/checks';
import { MAX_ANSWER_CHARS } from './status';
import { Identifier, knowledgeObject } from './strict';

export const KNOWLEDGE_EVENT_HEADERS = { 'X-Quorvel-Knowledge-Events': 'references-1' };

const MAX_FRAME_CHARS = 256_000;
const FRAME_END = '\n\n';
const DATA_FIELD = /^data: ?/;
const REFERENCES_HEAD = /^\n\n【参考原文】[^\n]*$/;

const References = v.object({
  text: v.string(),
  quotes: v.pipe(
    v.array(
      v.object({
        label: v.pipe(v.string(), v.regex(/^K[1-9]\d{0,2}$/)),
        quote: v.pipe(v.string(), v.regex(/^[^\n]+$/)),
      }),
    ),
    v.minLength(1),
    v.maxLength(5),
  ),
});

export type KnowledgeEvent = Record<string, unknown>;

/** Reads a body as strict UTF-8, under the ceiling, the time limit and the signal of its call. */
async function readKnowledgeBody(reply: RawReply, onText: (text: string) => void): Promise<void> {
  if (!reply.hasBody) reply.discard();
  demand(reply.hasBody, 'KNOWLEDGE_EMPTY_RESPONSE');
  try {
    for await (const text of reply.texts({ strict: true })) onText(text);
  } catch (error) {
    demand(!isApiFailure(error, 'aborted', 'timeout', 'idle'), 'KNOWLEDGE_ABORTED');
    demand(!isApiFailure(error, 'too-large'), 'KNOWLEDGE_RESPONSE_TOO_LARGE');
    throw error;
  }
}

/** `checkScope` runs once the body is there, before anything of it is believed. */
export async function readKnowledgeEnvelope(
  reply: RawReply,
  checkScope: () => void,
): Promise<Record<string, unknown>> {
  let json = '';
  await readKnowledgeBody(reply, (text) => {
    json += text;
  });
  checkScope();
  return knowledgeObject(JSON.parse(json));
}

export function demandContentType(reply: RawReply, type: string): void {
  const fits = reply.headers.get('content-type')?.toLowerCase().startsWith(type);
  if (!fits) reply.discard();
  demand(fits);
}

/** Hands on each event as soon as its blank line is there. Unlike a plain stream, it forgives nothing. */
export async function readKnowledgeEvents(
  reply: RawReply,
  onEvent: (event: KnowledgeEvent) => void,
): Promise<void> {
  demandContentType(reply, 'text/event-stream');
  let unfinished = '';
  await readKnowledgeBody(reply, (text) => {
    const frames = (unfinished + text).replaceAll('\r\n', '\n').split(FRAME_END);
    unfinished = frames.pop() ?? '';
    for (const frame of frames) {
      demand(frame.length <= MAX_FRAME_CHARS, 'KNOWLEDGE_EVENT_TOO_LARGE');
      const data = dataOf(frame);
      if (data !== '') onEvent(knowledgeObject(JSON.parse(data)));
    }
    demand(unfinished.length <= MAX_FRAME_CHARS, 'KNOWLEDGE_EVENT_TOO_LARGE');
  });
  demand(unfinished.trim() === '', 'KNOWLEDGE_INCOMPLETE_STREAM');
}

function dataOf(frame: string): string {
  const lines = frame.split('\n').filter((line) => DATA_FIELD.test(line));
  return lines.map((line) => line.replace(DATA_FIELD, '')).join('\n');
}

/** The block of quotations below an answer, provided that it says just what its quotes say. */
export function readKnowledgeReferencesText(event: KnowledgeEvent): string {
  const { text, quotes } = readReply(References, event);
  const lines = quotes.map(({ quote, label }) => `\n- 「${quote}」[${label}]`).join('');
  demand(text.endsWith(lines) && REFERENCES_HEAD.test(text.slice(0, -lines.length)));
  return text;
}

/** Keeps the events of one operation's stream to their order. */
export class EventOrder {
  readonly #operationId: string;
  #generationId: string | undefined;
  #sequence = 0;
  #answerChars = 0;
  #hasEnded = false;

  constructor(operationId: string) {
    this.#operationId = operationId;
  }

  get generationId(): string | undefined {
    return this.#generationId;
  }

  get hasEnded(): boolean {
    return this.#hasEnded;
  }

  /** What an event means at this place; what is "out of order" is for the caller to punish. */
  take(event: KnowledgeEvent) {
    demand(!this.#hasEnded);
    demand(event.protocolVersion === 1 && event.operationId === this.#operationId);
    const { type, generationId, text } = event;
    if (type === 'state' || type === 'error') {
      this.#hasEnded = true;
      return { kind: type } as const;
    }
    if (type === 'accepted' && !this.#generationId && v.is(Identifier, generationId)) {
      this.#generationId = generationId;
      return { kind: 'accepted', generationId } as const;
    }
    const isNext =
      this.#generationId !== undefined &&
      generationId === this.#generationId &&
      event.sequence === this.#sequence + 1;
    if (isNext && type === 'references') return this.#piece(readKnowledgeReferencesText(event));
    if (isNext && type === 'delta' && typeof text === 'string' && text) return this.#piece(text);
    return { kind: 'out of order' } as const;
  }

  #piece(text: string) {
    this.#sequence++;
    this.#answerChars += text.length;
    demand(this.#answerChars <= MAX_ANSWER_CHARS);
    return { kind: 'text', text } as const;
  }
}
