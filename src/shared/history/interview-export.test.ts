import { expect, test, vi } from 'vitest';
import { buildInterviewExport, fetchAllInterviews } from './interview-export';

const rows = (count: number, from = 0) =>
  Array.from({ length: count }, (_, at) => ({ id: `i${from + at}` }));

/** Gives these replies in turn; an error among them fails its page. */
const replying = (...replies: unknown[]) =>
  vi.fn(async (page: number) => {
    const reply = replies[page - 1];
    if (reply instanceof Error) throw reply;
    return reply;
  });

test.each([
  { count: 0, total: 0, requests: 1 },
  { count: 250, total: 250, requests: 3 },
  { count: 200, total: 200, requests: 2 },
  { count: 200, total: undefined, requests: 3 },
])('$count records with the total $total take $requests requests', async (history) => {
  const all = rows(history.count);
  const getPage = vi.fn(async (page: number, size: number) => ({
    data: all.slice((page - 1) * size, page * size),
    total: history.total,
  }));
  expect(await fetchAllInterviews(getPage)).toEqual({ data: all, total: history.count });
  expect(getPage).toHaveBeenCalledTimes(history.requests);
});

test('a record that moves on to the next page is written once, those without an id always', async () => {
  const nameless = { company: '远山科技' };
  const { data } = await fetchAllInterviews(
    replying({ data: rows(100) }, { data: [...rows(2, 99), nameless, nameless] }),
  );
  expect(data).toEqual([...rows(101), nameless, nameless]);
});

test.each([
  ['the first page fails', [new Error('offline')], 'offline'],
  ['the first page is no list', [{ data: null }], 'EXPORT_BAD_RESPONSE'],
  ['a later page fails', [{ data: rows(100) }, new Error('offline')], 'EXPORT_INCOMPLETE'],
  ['a later page is no list', [{ data: rows(100) }, []], 'EXPORT_INCOMPLETE'],
  ['the pages never end', Array(201).fill({ data: rows(100) }), 'EXPORT_INCOMPLETE'],
])('nothing is exported when %s', async (_, replies, message) => {
  await expect(fetchAllInterviews(replying(...replies))).rejects.toThrow(message);
});

test('what a machine has written is marked, and nothing else', () => {
  const unanswered = { questionText: '为什么？', aiAnswer: '' };
  const answered = { questionText: '怎么做？', aiAnswer: '这样。' };
  const list = {
    data: [{ report: null, evaluation: { level: 2 }, qaRecords: [unanswered, answered] }, 7],
    total: 2,
  };
  const before = JSON.stringify(list);

  const file = buildInterviewExport(list, 'Q-01');

  expect(Object.keys(file)).toEqual(['notice', 'AIGC', 'data', 'total']);
  expect(file.AIGC).toMatchObject({ ContentProducer: 'Q-01', ProduceID: '' });
  expect(file.data).toEqual([
    {
      report: null,
      evaluation: { level: 2, aiGenerated: true },
      qaRecords: [unanswered, { ...answered, aiGenerated: true, aiGeneratedFields: ['aiAnswer'] }],
    },
    7,
  ]);
  expect(JSON.stringify(list)).toBe(before);
});
