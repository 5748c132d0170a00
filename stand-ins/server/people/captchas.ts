import { randomInt, randomUUID } from 'node:crypto';
import type { CaptchaChallenge } from '#shared/api/session';
import type { Clock } from '#shared/time/clock';

const CHALLENGE_LIFE_MS = 5 * 60_000;
const LENGTH = 4;
/** Without the letters and digits that people take for one another. */
const ALPHABET = 'ACDEFHJKMNPRTUVWXY34679';

/** Pictures of a few letters, each good for one answer. */
export class Captchas {
  readonly #open = new Map<string, { text: string; untilMs: number }>();
  /** What the newest picture says; a test reads it here. */
  latestText: string | null = null;

  constructor(private readonly clock: Clock) {}

  draw(): CaptchaChallenge {
    const text = Array.from({ length: LENGTH }, () => ALPHABET[randomInt(ALPHABET.length)]).join(
      '',
    );
    const token = randomUUID();
    this.#open.set(token, { text, untilMs: this.clock.now() + CHALLENGE_LIFE_MS });
    this.latestText = text;
    return { token, image: picture(text) };
  }

  isSolved(token: string, answer: string): boolean {
    const challenge = this.#open.get(token);
    this.#open.delete(token);
    return (
      challenge !== undefined &&
      challenge.untilMs > this.clock.now() &&
      challenge.text === answer.toUpperCase()
    );
  }
}

function picture(text: string): string {
  const letters = [...text].map((letter, index) => {
    const x = 18 + index * 28;
    const tilt = randomInt(-24, 25);
    return `<text x="${x}" y="29" transform="rotate(${tilt} ${x} 22)">${letter}</text>`;
  });
  const strokes = [0, 1, 2].map(
    () => `M0 ${randomInt(40)}C40 ${randomInt(40)} 80 ${randomInt(40)} 120 ${randomInt(40)}`,
  );
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="120" height="40" viewBox="0 0 120 40">' +
    '<rect width="120" height="40" fill="#eef1fa"/>' +
    `<path d="${strokes.join('')}" fill="none" stroke="#9aa6cf"/>` +
    '<g fill="#3b4675" font-family="Georgia,serif" font-size="25" font-weight="700" ' +
    `text-anchor="middle">${letters.join('')}</g></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
