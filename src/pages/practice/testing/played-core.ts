import type { AnswerInHand } from '#shared/practice/core-link';
import { TURN_TICK_MS, TurnEndDriver } from '#shared/practice/turn-end-driver';
import { every } from '#shared/time/clock';
import type { FakeClock } from '#shared/time/testing/fake-clock';
import { FakeCore } from '../../frame/testing/fake-core';

const CHARACTER_MS = 250;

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

  /** Watches for the end of each answer as the real one does, and gives the way to say a sentence. */
  watchTurns(clock: FakeClock): (text: string) => Promise<void> {
    const driver = new TurnEndDriver({
      clock,
      askTurnProb: async () => 0.7,
      applyListening() {},
      onTurnEnd: () => this.tell('practice:turn-ended'),
    });
    every(clock, TURN_TICK_MS, () => driver.tick());
    this.answer('practice:reset-turn', ({ said }) => {
      driver.reset(said);
      return { ok: true as const };
    });
    const speak = (active: boolean): void => {
      driver.speech(active);
      this.tell('practice:speech-edge', { active, atMs: clock.now() });
    };
    return async (text) => {
      const beginMs = clock.now();
      const key = `${beginMs}`;
      speak(true);
      for (let length = 1; length < text.length; length++) {
        await clock.advance(CHARACTER_MS);
        this.hearPartial(key, text.slice(0, length));
      }
      speak(false);
      const sentence = { key, text, beginMs, endMs: clock.now() };
      driver.sentence(text);
      this.tell('practice:transcript', { type: 'sentence', speaker: 'me', sentence });
    };
  }

  hearPartial(key: string, text: string): void {
    this.tell('practice:transcript', { type: 'partial', speaker: 'me', key, text, atMs: 0 });
  }

  hearSentence(key: string, text: string): void {
    const sentence = { key, text, beginMs: 0, endMs: 2000 };
    this.tell('practice:transcript', { type: 'sentence', speaker: 'me', sentence });
  }
}
