import type { AnswerInHand } from '#shared/practice/core-link';
import { FakeCore } from '../../frame/testing/fake-core';

/** A core whose microphone works, and which gets every end through. */
export class PracticeCore extends FakeCore {
  /** What a page has left here, and what of it was there at each end. */
  left: AnswerInHand | null = null;
  readonly endedWith: (string | undefined)[] = [];

  constructor() {
    super();
    this.answer('practice:attach', () => ({ ok: true as const }));
    this.answer('practice:start-capture', () => ({ ok: true as const }));
    this.answer('practice:finish-words', () => ({ ok: true as const }));
    this.answer('practice:keep-answer', ({ turnId, request }) => {
      this.left = request && { turnId, request };
      return { ok: true as const };
    });
    this.answer('practice:take-back', () => (this.left ? [this.left] : []));
    this.answer('practice:end', () => {
      this.endedWith.push(this.left?.request.text);
      return { durable: true, ended: true, saved: this.left !== null };
    });
  }

  /** The first argument of each such request. */
  asked(request: string): unknown[] {
    return this.heard.filter(([name]) => name === request).map(([, argument]) => argument);
  }

  /** Recognition owes some words, until the returned end is called. */
  oweWords(): () => void {
    let tellAll = (): void => {};
    const told = new Promise<void>((resolve) => {
      tellAll = resolve;
    });
    this.answer('practice:finish-words', async () => {
      await told;
      return { ok: true as const };
    });
    return tellAll;
  }

  hearPartial(key: string, text: string): void {
    this.tell('practice:transcript', { type: 'partial', speaker: 'me', key, text, atMs: 0 });
  }

  hearSentence(key: string, text: string): void {
    const sentence = { key, text, beginMs: 0, endMs: 2000 };
    this.tell('practice:transcript', { type: 'sentence', speaker: 'me', sentence });
  }
}
