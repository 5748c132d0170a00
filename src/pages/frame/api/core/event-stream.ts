const DATA_PREFIX = 'data:';

/** How a stream was left: at its end, or because the listener had enough. */
export type StreamEnd = 'end' | 'eof';

/**
 * Gives every event of a stream to the listener until it says stop. Lines that carry no readable
 * event are passed over.
 */
export async function readSseData(
  stream: ReadableStream<Uint8Array>,
  listener: (event: unknown) => 'stop' | undefined,
): Promise<StreamEnd> {
  const reader = stream.getReader();
  const decoder = new TextDecoder();
  let unfinished = '';

  const stopsAt = (line: string): boolean => {
    const event = eventOf(line);
    return event !== undefined && listener(event) === 'stop';
  };

  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) break;
      const lines = (unfinished + decoder.decode(value, { stream: true })).split('\n');
      unfinished = lines.pop() ?? '';
      if (!lines.some(stopsAt)) continue;
      await reader.cancel().catch(() => {});
      return 'end';
    }
    return stopsAt(unfinished + decoder.decode()) ? 'end' : 'eof';
  } catch (error) {
    await reader.cancel().catch(() => {});
    throw error;
  } finally {
    reader.releaseLock();
  }
}

function eventOf(line: string): unknown {
  if (!line.startsWith(DATA_PREFIX)) return undefined;
  try {
    return JSON.parse(line.slice(DATA_PREFIX.length));
  } catch {
    return undefined;
  }
}
