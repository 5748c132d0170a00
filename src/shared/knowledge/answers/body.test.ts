/*
 * Feeds hand-made byte streams and reference blocks to the readers of knowledge replies and checks
 * what they accept, and with which code they refuse the rest. `eventsOf` plays a server whose body
 * arrives in exactly the given chunks, so a test decides where a line end or a character is torn
 * apart.
 */
import { expect, test } from 'vitest';
import { get } from '#shared/api/call';
import { readKnowledgeEvents, readKnowledgeReferencesText } from './body';
import { playedServer } from './testing/played-server';

const bytes = (text: string) => new TextEncoder().encode(text);

async function eventsOf(
  chunks: (string | Uint8Array)[],
  type = 'Text/Event-Stream; charset=utf-8',
) {
  const body = new ReadableStream({
    start(stream) {
      for (const chunk of chunks) stream.enqueue(typeof chunk === 'string' ? bytes(chunk) : chunk);
      stream.close();
    },
  });
  const { server } = playedServer(
    new Response(body, { headers: { 'Content-Type': type } }),
  ).options;
  const events: unknown[] = [];
  // The ceiling lies above two of the largest frames but below three, so the limit on a frame and
  // the limit on the body can be reached separately.
  const reply = await server.open(get('/', { maxBytes: 600_000 }));
  await readKnowledgeEvents(reply, (event) => events.push(event));
  return events;
}

/**
 * The character takes bytes 12 to 14. A cut at 13 therefore splits it between two chunks, and a
 * space written over byte 13 makes the UTF-8 invalid.
 */
const word = bytes('data: {"a":"栖"}\n\n');
/**
 * `data: {}` has 8 characters, so the padding brings the frame to exactly `chars`; JSON allows the
 * trailing spaces.
 */
const frameOf = (chars: number) => `data: {}${' '.repeat(chars - 8)}`;

test('events are found however their lines end and wherever the chunks part', async () => {
  // The first frame has no data line and yields no event. The second spreads its JSON over two
  // data lines and its last CRLF over two chunks, so line ends must be unified after joining. The
  // extra newline at the end is only blank rest, not an unfinished event.
  const chunks = [
    ': ping\nevent: x\n\ndata:{"a":\r\ndata: 1}\r\n\r',
    '\n',
    word.slice(0, 13),
    word.slice(13),
    `${frameOf(256_000)}\n\n\n`,
  ];
  expect(await eventsOf(chunks)).toEqual([{ a: 1 }, { a: '栖' }, {}]);
});

// The two oversized cases differ in their end: with a blank line the finished frame is refused,
// without one the growing rest is. Three frames of 250,000 each fit, but together they pass the
// 600,000 bytes of the call.
test.each([
  ['KNOWLEDGE_INCOMPLETE_STREAM', ['data: {}\n']],
  ['KNOWLEDGE_PROTOCOL_INVALID', ['data: []\n\n']],
  ['KNOWLEDGE_EVENT_TOO_LARGE', [`${frameOf(256_001)}\n\n`]],
  ['KNOWLEDGE_EVENT_TOO_LARGE', [frameOf(256_001)]],
  ['KNOWLEDGE_RESPONSE_TOO_LARGE', Array(3).fill(`${frameOf(250_000)}\n\n`)],
])('a stream fails with %s (%#)', async (code, chunks) => {
  await expect(eventsOf(chunks)).rejects.toThrow(code);
});

test('a reply of another type, or with bytes that are no UTF-8, is not read', async () => {
  await expect(eventsOf([word], 'application/json')).rejects.toThrow('KNOWLEDGE_PROTOCOL_INVALID');
  await expect(eventsOf([word.with(13, 0x20)])).rejects.toMatchObject({ kind: 'unreadable' });
});

test('a block of references must say just what its quotes say', () => {
  const block = (labels: string[], head = '\n\n【参考原文】', quote = '原文') => ({
    text: head + labels.map((label) => `\n- 「${quote}」[${label}]`).join(''),
    quotes: labels.map((label) => ({ label, quote })),
  });
  // A label may occur twice, and the header may carry more text as long as it stays on one line.
  const sound = block(['K999', 'K999'], '\n\n【参考原文】来自笔记');
  expect(readKnowledgeReferencesText(sound)).toBe(sound.text);
  for (const wrong of [
    block([]),
    block(Array(6).fill('K1')),
    block(['K01']),
    block(['K1'], '\n\n【参考原文】\n多一行'),
    block(['K1'], undefined, '两\n行'),
    { ...block(['K1', 'K2']), quotes: block(['K2', 'K1']).quotes },
  ]) {
    // Refused are no quotes, six where five is the most, a label with a leading zero, a second
    // header line, a quote with a line break, and quotes in another order than the text.
    expect(() => readKnowledgeReferencesText(wrong)).toThrow('KNOWLEDGE_PROTOCOL_INVALID');
  }
});
