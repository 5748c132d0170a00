/*
 * Pins how an answer's text is read once quotations and citation markers are in it: the verified
 * block comes off the end, markers are stripped, an answer from experience is parted from its
 * sources, and half-streamed headings are held back. `LEAD`, `RESUME`, `CONFIRMED` and `PENDING`
 * are the pieces of such an answer, which `paragraphs` joins with blank lines.
 */
import { expect, test } from 'vitest';
import { splitAnswerReferences } from '#shared/knowledge/answer-references';
import { stripCitationMarkers } from '#shared/knowledge/citation-markers';
import {
  friendlyOwnExperienceText,
  splitExperienceCitations,
  streamingAnswerBody,
} from '#shared/knowledge/own-experience';

const BLOCK = '\n\n【参考原文】以下摘录经系统逐字核对，出自本场所选资料。';
const paragraphs = (...texts: string[]) => texts.join('\n\n');
const LEAD = '【本人经历】以下内容直接摘自你的简历和已确认资料，未做扩写。';
const RESUME = '简历记载：\n- 拆分首屏\n  降到 1.6 秒';
const CONFIRMED = '已确认的资料摘录：\n- 「先找慢接口」[K2]\n  复盘\n  第 6 页';
const PENDING = '待核对（项目名）：\n也许是订单';

// The quote pattern is greedy: in `「a」[K1]b」[K2]` the quote runs on to the last closing bracket,
// so `[K1]` stays inside it and K2 is the label.
test('only the last block of quotations is taken off, each with the label at its very end', () => {
  const body = `答${BLOCK}\n- 「甲」[K1]`;
  expect(splitAnswerReferences(`${body}${BLOCK}\n- 「a」[K1]b」[K2]`)).toEqual({
    body,
    references: [{ label: 'K2', quote: 'a」[K1]b' }],
  });
});

// In turn: no quotation at all, an empty last line, a label with a leading zero, a carriage return
// that `.` can't match, and a header that differs by one character. One bad line keeps the whole
// block in the text.
test.each(['', '\n- 「甲」[K1]\n', '\n- 「甲」[K01]', '\n- 「甲\r」[K1]', '！\n- 「甲」[K1]'])(
  'a block that goes on with %j stays in the answer',
  (rest) => {
    const text = `答${BLOCK}${rest}`;
    expect(splitAnswerReferences(text)).toEqual({ body: text, references: [] });
  },
);

// The space before a marker goes too, except between Latin words, and a full stop doubled by the
// removal is merged. Inside a code fence the marker is left alone.
test.each([
  ['拆包 [K1]。', '拆包。'],
  ['拆包。[K1]。再说', '拆包。再说'],
  ['拆包 [K1] 以后', '拆包以后'],
  ['split [K12] then', 'split then'],
  ['[K1] a[K0]', 'a[K0]'],
  ['```\na [K1]\n```[K1]', '```\na [K1]\n```'],
])('%j reads %j without its markers', (text, stripped) => {
  expect(stripCitationMarkers(text)).toBe(stripped);
});

test('an answer from experience is parted from the quotations behind it', () => {
  const answer = paragraphs(LEAD, '我先拆包 [K2]。', RESUME, PENDING, CONFIRMED);
  expect(splitExperienceCitations(answer)).toEqual({
    before: paragraphs(LEAD, '我先拆包。'),
    references: [
      { label: '', quote: '拆分首屏\n降到 1.6 秒', resume: true },
      { label: 'K2', quote: '先找慢接口', meta: '复盘 · 第 6 页' },
    ],
    after: PENDING,
  });
  // Labels end at K999, so one with four digits makes the whole split fail instead of dropping
  // that quotation.
  expect(splitExperienceCitations(answer.replace('」[K2]', '」[K1000]'))).toBeNull();
  expect(splitExperienceCitations(paragraphs(LEAD, PENDING, RESUME))).toBeNull();
});

test('lead and headings speak to the user', () => {
  expect(friendlyOwnExperienceText(paragraphs(LEAD, RESUME, PENDING, '简历记载：无'))).toBe(
    paragraphs(
      '【你的经历】以下内容原样来自你的简历和你标记过的经历，没有扩写。',
      '简历里写的：\n- 拆分首屏\n  降到 1.6 秒',
      '还需你核对（项目名）：\n也许是订单',
      '简历记载：无',
    ),
  );
});

test('while it streams, half a heading is held back and quotations keep their labels', () => {
  const said = paragraphs(LEAD, '我先拆包。');
  const marked = paragraphs(LEAD, '我先拆包[K2]。');
  // `已确认的` could still grow into the heading `已确认的资料摘录：`, so it is not shown yet.
  expect(streamingAnswerBody(paragraphs(marked, '已确认的'))).toBe(said);
  expect(streamingAnswerBody(paragraphs(marked, CONFIRMED))).toBe(paragraphs(said, CONFIRMED));
  // Without the lead the text is not an answer from experience, and even its marker stays.
  expect(streamingAnswerBody('别的回答[K2]')).toBe('别的回答[K2]');
});
