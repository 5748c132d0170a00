import { bareText, echoSimilarity } from '#shared/questions/text-rules';
import { type LaneResult, MAX_TRACED_TEXT, type SpokenTime } from '#shared/recognition/lane-event';

/** Two characters are the beginning of too many things. */
const MIN_BARE_LENGTH = 3;
const GROWING_SHARE = 0.7;

/** Speakers and microphones delay the sound by no more than this, wireless ones included. */
const MAX_ECHO_DELAY_MS = 300;

/** The microphone's audio may have waited for a connection since the original was said. */
const KEPT_MS = 60_000;

interface Reference {
  readonly text: string;
  readonly atMs: number;
  readonly spokenTime: SpokenTime | undefined;
}

const lengthMs = ({ beginMs, endMs }: SpokenTime) => endMs - beginMs;

/**
 * An echo is heard while its original is said, however the two are cut into sentences. Somebody who
 * answers in the words of the question does so after it, and an interviewer who repeats an answer after
 * that.
 */
function spokenTogether(heard: SpokenTime, original: SpokenTime): boolean {
  const shorterMs = Math.min(lengthMs(heard), lengthMs(original));
  const togetherMs =
    Math.min(heard.endMs, original.endMs) - Math.max(heard.beginMs, original.beginMs);
  // Half, since quick answers begin before the end of their question. A short echo's delay may take more.
  return togetherMs >= Math.min(shorterMs / 2, Math.max(0, shorterMs - MAX_ECHO_DELAY_MS));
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

  note({ type, sentenceKey, text, spokenTime }: LaneResult, atMs: number): void {
    if (type === 'partial') this.#partial = { sentenceKey, text, atMs, spokenTime };
    else if (text.trim()) {
      this.#sentences.push({ text, atMs, spokenTime });
      this.#partial = undefined;
    } else if (this.#partial?.sentenceKey === sentenceKey) this.#partial = undefined;
  }

  /** References under the same rules that know only this sentence. */
  only(sentence: LaneResult, atMs: number): EchoReferences {
    const references = new EchoReferences(this.windowMs, this.#threshold);
    references.note(sentence, atMs);
    return references;
  }

  isEcho(result: LaneResult, atMs: number): boolean {
    this.#sentences = this.#sentences.filter((sentence) => atMs - sentence.atMs <= KEPT_MS);
    return [...this.#sentences, this.#partial].some(
      (original) =>
        original &&
        this.#mayEcho(result, original, atMs) &&
        echoSimilarity(result.text, original.text) >= this.#threshold,
    );
  }

  /** The key of what the interviewer is still saying, when the text is a longer version of it. */
  keyGrownBy(result: LaneResult, atMs: number): string | undefined {
    const partial = this.#partial;
    if (!partial || !this.#mayEcho(result, partial, atMs)) return undefined;
    if (Math.max(result.text.length, partial.text.length) > MAX_TRACED_TEXT) return undefined;
    const [longer, shorter] = [bareText(result.text), bareText(partial.text)];
    if (longer.length <= shorter.length || shorter.length < MIN_BARE_LENGTH) return undefined;
    const inCommon = Math.round(echoSimilarity(longer, shorter) * longer.length);
    return inCommon / shorter.length >= GROWING_SHARE ? partial.sentenceKey : undefined;
  }

  /** Whether the text is the beginning of a sentence that the interviewer has just finished. */
  beginsSentence(result: LaneResult, atMs: number): boolean {
    const bare = bareText(result.text);
    if (result.text.length > MAX_TRACED_TEXT || bare.length < MIN_BARE_LENGTH) return false;
    return this.#sentences
      .filter(
        (sentence) =>
          this.#mayEcho(result, sentence, atMs) && sentence.text.length <= MAX_TRACED_TEXT,
      )
      .map((sentence) => bareText(sentence.text))
      .some((whole) => whole.length > bare.length && whole.startsWith(bare));
  }

  /**
   * Without times, only what has come just now is compared, and words alone decide. What comes later is
   * echo only if it ends with its original: the rest would be an answer.
   */
  #mayEcho({ spokenTime: heard }: LaneResult, original: Reference, atMs: number): boolean {
    const said = original.spokenTime;
    const isFresh = atMs - original.atMs <= this.windowMs;
    if (!heard || !said) return isFresh;
    const endsTogether = heard.endMs - said.endMs <= MAX_ECHO_DELAY_MS;
    return (isFresh || endsTogether) && spokenTogether(heard, said);
  }
}
