import { FakeCore } from '../../frame/testing/fake-core';

/** A core whose microphone works, and which gets every end through. */
export class PracticeCore extends FakeCore {
  constructor() {
    super();
    this.answer('practice:attach', () => ({ ok: true as const }));
    this.answer('practice:start-capture', () => ({ ok: true as const }));
    this.answer('practice:finish-words', () => ({ ok: true as const }));
    this.answer('practice:end', () => ({ durable: true, ended: true }));
  }

  /** The first argument of each such request. */
  asked(request: string): unknown[] {
    return this.heard.filter(([name]) => name === request).map(([, argument]) => argument);
  }

  /** Recognition owes some words for longer than a second, until the returned end is called. */
  oweWords(): () => void {
    let tellAll = (): void => {};
    const told = new Promise<void>((resolve) => {
      tellAll = resolve;
    });
    this.answer('practice:finish-words', async ({ withinMs }) => {
      if (withinMs <= 1000) tellAll();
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
