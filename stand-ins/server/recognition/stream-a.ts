/*
 * Plays the server side of a duplex recognition task over one socket. A run command opens the
 * task, binary audio goes through the ear, and the words heard gather into a sentence that is told
 * anew as it grows. Enough silence or the finish command ends the sentence. Anything out of order
 * fails the task and closes the socket.
 */
import * as v from 'valibot';
import { Ear, type HeardWord, type Hearing } from './ear';
import type { Listener, Reply } from './sockets';

const DEFAULT_SENTENCE_SILENCE_MS = 800;

const header = <Action extends string>(action: Action) =>
  v.strictObject({
    action: v.literal(action),
    task_id: v.pipe(v.string(), v.regex(/^[0-9a-f]{32}$/)),
    streaming: v.literal('duplex'),
  });

/**
 * Unknown keys are refused everywhere but in the parameters, where a client may send more than is
 * read here.
 */
const RunTask = v.strictObject({
  header: header('run-task'),
  payload: v.strictObject({
    task_group: v.literal('audio'),
    task: v.literal('asr'),
    function: v.literal('recognition'),
    model: v.pipe(v.string(), v.nonEmpty()),
    parameters: v.object({
      format: v.literal('pcm'),
      sample_rate: v.literal(16_000),
      max_sentence_silence: v.optional(v.number()),
    }),
    input: v.strictObject({}),
  }),
});

const FinishTask = v.strictObject({
  header: header('finish-task'),
  payload: v.strictObject({ input: v.strictObject({}) }),
});

/** Stream-a's side of one socket: a task, whose sentences end on silence that it has been sent. */
export class StreamATask implements Listener {
  readonly #reply: Reply;
  readonly #ear: Hearing;
  /**
   * Set once and never cleared, so a second run command on the same socket fails.
   */
  #task: { id: string; silenceMs: number } | undefined;
  #sentenceId = 1;
  #words: HeardWord[] = [];

  constructor(reply: Reply, ear: Hearing = new Ear()) {
    this.#reply = reply;
    this.#ear = ear;
  }

  onText(command: unknown): void {
    if (!this.#task && v.is(RunTask, command)) {
      const silenceMs = command.payload.parameters.max_sentence_silence;
      this.#task = {
        id: command.header.task_id,
        silenceMs: silenceMs ?? DEFAULT_SENTENCE_SILENCE_MS,
      };
      this.#tell('task-started');
    } else if (v.is(FinishTask, command) && command.header.task_id === this.#task?.id) {
      // The ear may still hold words back; they have to join the sentence before it is told as
      // final.
      this.#words.push(...this.#ear.finish());
      this.#tellSentence(true);
      this.#tell('task-finished', { output: {}, usage: this.#usage() });
    } else this.#fail('the command is not valid here');
  }

  onBinary(audio: Buffer): void {
    if (!this.#task) {
      this.#fail('audio came before the task');
      return;
    }
    const heard = this.#ear.hear(audio);
    this.#words.push(...heard);
    if (heard.length > 0) this.#tellSentence(false);
    // One frame can bring both an interim and a final result. With the default, the sentence ends
    // at the frame that brings the silence to 800 ms; further silent frames find no words and tell
    // nothing.
    if (this.#ear.silentMs >= this.#task.silenceMs) this.#tellSentence(true);
  }

  #tellSentence(isFinal: boolean): void {
    const [first] = this.#words;
    const last = this.#words.at(-1);
    if (!first || !last) return;
    const text = this.#words.map((word) => word.text + word.marks).join('');
    const sentence = {
      sentence_id: this.#sentenceId,
      // Which mark ends it is known only when it has ended.
      text: isFinal ? text : text.slice(0, text.length - last.marks.length),
      begin_time: first.beginMs,
      end_time: isFinal ? last.endMs : null,
      sentence_end: isFinal,
      words: this.#words.map((word) => ({
        text: word.text,
        begin_time: word.beginMs,
        end_time: word.endMs,
      })),
    };
    this.#tell('result-generated', { output: { sentence }, usage: isFinal ? this.#usage() : null });
    if (!isFinal) return;
    // Interim results share the number of their final one, so the number moves on only here.
    this.#sentenceId++;
    this.#words = [];
  }

  #usage() {
    // Begun seconds count in full: 1,200 ms of audio are told as 2.
    return { duration: Math.ceil(this.#ear.receivedMs / 1000) };
  }

  #tell(event: string, payload = {}, more = {}): void {
    // Without a task the id is undefined, and JSON leaves the key out.
    this.#reply.send({ header: { task_id: this.#task?.id, event, ...more }, payload });
  }

  #fail(message: string): void {
    this.#tell('task-failed', {}, { error_code: 'InvalidParameter', error_message: message });
    this.#reply.close();
  }
}
