import { isRecord } from '#shared/base/is-record';
import { parseJson } from '#shared/base/parse-json';
import type { Decoding, RawReply } from './raw-reply';

const DATA_PREFIX = 'data: ';

interface LineOptions extends Decoding {
  /** Whether a last line without a line feed counts. As a rule it was cut off, and is dropped. */
  readonly keepTail?: boolean;
}

/** One event of a stream whose events end with a blank line. */
interface EventFrame {
  readonly event: string | undefined;
  readonly id: string | undefined;
  /** Its data lines, joined by line feeds. */
  readonly data: string;
}

/** The lines of a body as they arrive, without their LF or CR LF. Leaving the loop ends the request. */
async function* lines(reply: RawReply, options: LineOptions = {}): AsyncGenerator<string> {
  let unfinished = '';
  for await (const text of reply.texts(options)) {
    const finished = text.split('\n');
    finished[0] = unfinished + finished[0];
    unfinished = finished.pop() ?? '';
    for (const line of finished) {
      reply.checkStillWanted();
      yield line.endsWith('\r') ? line.slice(0, -1) : line;
    }
  }
  if (options.keepTail && unfinished !== '') yield unfinished;
}

/** The records of a stream of lines `data: {…}`. Every other line is passed over. */
export async function* dataRecords(
  reply: RawReply,
  options?: LineOptions,
): AsyncGenerator<Record<string, unknown>> {
  for await (const line of lines(reply, options)) {
    const record = line.startsWith(DATA_PREFIX) && parseJson(line.slice(DATA_PREFIX.length));
    if (isRecord(record)) yield record;
  }
}

/** The events of a stream. Comments, frames without data and an unfinished last one give none. */
export async function* eventFrames(
  reply: RawReply,
  decoding?: Decoding,
): AsyncGenerator<EventFrame> {
  let fields: [name: string, value: string][] = [];
  const all = (wanted: string) => fields.filter(([name]) => name === wanted).map(([, v]) => v);
  for await (const line of lines(reply, decoding)) {
    if (line !== '') {
      const [, name = '', value = ''] = /^([^:]*):? ?(.*)$/s.exec(line) ?? [];
      fields.push([name, value]);
      continue;
    }
    const data = all('data');
    if (data.length > 0) {
      yield { event: all('event').at(-1), id: all('id').at(-1), data: data.join('\n') };
    }
    fields = [];
  }
}
