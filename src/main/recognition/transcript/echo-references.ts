import { bareText, echoSimilarity } from '#shared/questions/text-rules';
import { type LaneResult, MAX_TRACED_TEXT } from '#shared/recognition/lane-event';

/** Two characters are the beginning of too many things. */
const MIN_BARE_LENGTH = 3;
const GROWING_SHARE = 0.7;

interface Reference {
  readonly text: string;
  readonly atMs: number;
}

/** What the interviewer has just said, which the microphone may have picked up from the speakers. */
export class EchoReferences {
  readonly windowMs: number;
  readonly #threshold: number;
  #sentences: Reference[] = [];
  #partial: (Reference & { sentenceKey: string }) | undefined;

  constructor(windowMs: number, threshold: number) {
    this.windowMs = windowMs;
    this.#threshold = threshold;
  }

  note({ type, sentenceKey, text }: LaneResult, atMs: number): void {
    if (type === 'partial') this.#partial = { sentenceKey, text, atMs };
    else if (text.trim()) {
      this.#sentences.push({ text, atMs });
      this.#partial = undefined;
    } else if (this.#partial?.sentenceKey === sentenceKey) this.#partial = undefined;
  }

  /** References under the same rules that know only this sentence. */
  only(sentence: LaneResult, atMs: number): EchoReferences {
    const references = new EchoReferences(this.windowMs, this.#threshold);
    references.note(sentence, atMs);
    return references;
  }

  isEcho(text: string, atMs: number): boolean {
    this.#sentences = this.#sentences.filter((sentence) => this.#isFresh(sentence, atMs));
    return [...this.#sentences, this.#freshPartial(atMs)].some(
      (reference) => reference && echoSimilarity(text, reference.text) >= this.#threshold,
    );
  }

  /** The key of what the interviewer is still saying, when the text is a longer version of it. */
  keyGrownBy(text: string, atMs: number): string | undefined {
    const partial = this.#freshPartial(atMs);
    if (!partial || Math.max(text.length, partial.text.length) > MAX_TRACED_TEXT) return undefined;
    const [longer, shorter] = [bareText(text), bareText(partial.text)];
    if (longer.length <= shorter.length || shorter.length < MIN_BARE_LENGTH) return undefined;
    const inCommon = Math.round(echoSimilarity(longer, shorter) * longer.length);
    return inCommon / shorter.length >= GROWING_SHARE ? partial.sentenceKey : undefined;
  }

  /** Whether the text is the beginning of a sentence that the interviewer has just finished. */
  beginsSentence(text: string, atMs: number): boolean {
    const bare = bareText(text);
    if (text.length > MAX_TRACED_TEXT || bare.length < MIN_BARE_LENGTH) return false;
    return this.#sentences
      .filter(
        (sentence) => this.#isFresh(sentence, atMs) && sentence.text.length <= MAX_TRACED_TEXT,
      )
      .map((sentence) => bareText(sentence.text))
      .some((whole) => whole.length > bare.length && whole.startsWith(bare));
  }

  #freshPartial(atMs: number) {
    return this.#partial && this.#isFresh(this.#partial, atMs) ? this.#partial : undefined;
  }

  #isFresh(reference: Reference, atMs: number): boolean {
    return atMs - reference.atMs <= this.windowMs;
  }
}
