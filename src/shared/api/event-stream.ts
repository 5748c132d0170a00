import { isRecord } from '#shared/base/is-record';
import { parseJson } from '#shared/base/parse-json';
import type { Decoding, RawReply } from './raw-reply';

const DATA_PREFIX = 'data: ';

interface LineOptions extends Decoding {
  /** Whether a last line without a line feed counts. As a rule it was cut off, and is dropped. */
  readonly keepTail?: boolean;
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

/** The records of a stream of lines `data: {…}`. Any other line is passed over, also `data:{…}`. */
export async function* dataRecords(
  reply: RawReply,
  options?: LineOptions,
): AsyncGenerator<Record<string, unknown>> {
  for await (const line of lines(reply, options)) {
    const record = line.startsWith(DATA_PREFIX) && parseJson(line.slice(DATA_PREFIX.length));
    if (isRecord(record)) yield record;
  }
}
