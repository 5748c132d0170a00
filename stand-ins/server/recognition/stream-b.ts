/*
 * Plays the server side of a short recognition stream that carries its audio as base64 inside JSON
 * frames. The first frame is checked for its form and app id and fixes the silence that ends
 * speech; later frames bring only audio. Each word heard sends the whole open clause again, and a
 * mark closes that clause. The stream ends on the last frame, on long silence after speech, or
 * with an error code, and the socket closes with it.
 */
import * as v from 'valibot';
import { Ear, type HeardWord, type Hearing } from './ear';
import type { Listener, Reply } from './sockets';

export const APP_ID = 'stand-in-app';

const MAX_FRAME_BYTES = 1280;
const MAX_STREAM_MS = 60_000;
const DEFAULT_VAD_EOS_MS = 2000;
const MARK_SILENCE_MS = 600;
const WORD_OFFSET_MS = 10;

const ERROR = { tooLong: 10_114, badFrame: 10_163, unknownApp: 10_313 };

const data = <Status extends number>(...statuses: Status[]) =>
  v.strictObject({
    status: v.picklist(statuses),
    format: v.literal('audio/L16;rate=16000'),
    encoding: v.literal('raw'),
    audio: v.pipe(v.string(), v.base64()),
  });

const FirstFrame = v.strictObject({
  data: data(0),
  common: v.strictObject({ app_id: v.string() }),
  business: v.object({
    language: v.string(),
    domain: v.literal('iat'),
    accent: v.string(),
    vad_eos: v.optional(v.number()),
  }),
});

const LaterFrame = v.strictObject({ data: data(1, 2) });

/** Stream-b's side of one socket: a short stream, whose open clause is replaced as it grows. */
export class StreamBStream implements Listener {
  readonly #reply: Reply;
  readonly #ear: Hearing;
  /** Known from the first frame on. */
  #endOfSpeechMs: number | undefined;
  /**
   * The number of the newest result. It runs on through the whole stream, across clauses.
   */
  #segment = 0;
  #clause: { firstSegment: number; words: HeardWord[] } | undefined;

  constructor(reply: Reply, ear: Hearing = new Ear()) {
    this.#reply = reply;
    this.#ear = ear;
  }

  onText(frame: unknown): void {
    // Compared with undefined, since a silence of 0 from the client is a value too.
    if (this.#endOfSpeechMs !== undefined) {
      if (v.is(LaterFrame, frame)) this.#hear(frame.data, this.#endOfSpeechMs);
      else this.#fail(ERROR.badFrame);
    } else if (!v.is(FirstFrame, frame)) this.#fail(ERROR.badFrame);
    else if (frame.common.app_id !== APP_ID) this.#fail(ERROR.unknownApp);
    else {
      this.#endOfSpeechMs = frame.business.vad_eos ?? DEFAULT_VAD_EOS_MS;
      this.#hear(frame.data, this.#endOfSpeechMs);
    }
  }

  onBinary(): void {
    this.#fail(ERROR.badFrame);
  }

  #hear({ status, audio }: { status: number; audio: string }, endOfSpeechMs: number): void {
    const bytes = Buffer.from(audio, 'base64');
    for (const word of this.#ear.hear(bytes)) this.#tellWord(word);
    // Later silent frames come here again, but the clause is gone by then and nothing is sent
    // twice.
    if (this.#ear.silentMs >= MARK_SILENCE_MS) this.#tellMarks();
    // At 16 kHz and two bytes a sample, 1,280 bytes are 40 ms of sound.
    if (bytes.length > MAX_FRAME_BYTES) this.#fail(ERROR.badFrame);
    else if (this.#ear.receivedMs > MAX_STREAM_MS) this.#fail(ERROR.tooLong);
    else if (status === 2 || (this.#segment > 0 && this.#ear.silentMs >= endOfSpeechMs)) {
      for (const word of this.#ear.finish()) this.#tellWord(word);
      this.#tellMarks();
      // The closing result has a number of its own and no words; the text is complete before it.
      this.#reply.send({ code: 0, data: { status: 2, result: { sn: ++this.#segment, ws: [] } } });
      this.#reply.close();
    }
  }

  #tellWord(word: HeardWord): void {
    // Has to come first: the marks of the word before close its clause, and the new word then
    // opens another. A word without marks leaves the clause open, and the new one joins it.
    this.#tellMarks();
    this.#clause ??= { firstSegment: this.#segment + 1, words: [] };
    this.#clause.words.push(word);
    this.#tellClause('');
  }

  /** Which mark follows a word is known only from what comes after it: a word, silence or the end. */
  #tellMarks(): void {
    const marks = this.#clause?.words.at(-1)?.marks;
    if (!marks) return;
    this.#tellClause(marks);
    this.#clause = undefined;
  }

  #tellClause(marks: string): void {
    if (!this.#clause) return;
    const { firstSegment, words } = this.#clause;
    const sn = ++this.#segment;
    const ws = words.map(({ text, beginMs }) => ({
      bg: Math.round(beginMs / WORD_OFFSET_MS),
      cw: [{ w: text }],
    }));
    if (marks) ws.push({ bg: 0, cw: [{ w: marks }] });
    // A clause that opens with result 3 is appended. Its second word comes as result 4 and
    // replaces 3 to 3, and its mark comes as 5 and replaces 3 to 4. The next clause begins at 6
    // and is appended again.
    const change = sn > firstSegment ? { pgs: 'rpl', rg: [firstSegment, sn - 1] } : { pgs: 'apd' };
    this.#reply.send({ code: 0, data: { status: 1, result: { sn, ws, ...change } } });
  }

  #fail(code: number): void {
    this.#reply.send({ code, message: 'the stream was refused' });
    this.#reply.close();
  }
}
