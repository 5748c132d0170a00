/*
 * Checks how a feedback draft is held back, recognised as a link, and turned into the body that is
 * sent. The cases start from one valid draft and one environment, and change only what they are
 * about.
 */
import { expect, test } from 'vitest';
import {
  buildFeedbackPayload,
  type FeedbackDraft,
  feedbackSubmitBlockers,
  isFeedbackLink,
  osLabel,
} from './draft';

/**
 * Ten emoji are 20 UTF-16 units but 10 characters, so this draft just reaches the minimum only if
 * characters are counted. The padded and blank texts are there to be trimmed or dropped.
 */
const DRAFT = {
  type: 'BUG',
  content: '😀'.repeat(10),
  screenshots: [],
  contact: ' wx-lin ',
  module: 'review',
  impact: 'BLOCKER',
  attachErrorLogs: true,
  details: { scenario: ' 二面之前 ', whyUnique: '  ', feature: '复盘' },
} satisfies FeedbackDraft;

const ENV = { appVersion: '1.4.2-beta+7', platform: 'darwin', osVersion: '15.4.0', pathname: '/' };

// Each change is laid over `DRAFT` one level deep, so a new `details` replaces the old whole. That
// is why the competitor row with only a link lacks its feature. The nine digits with spaces are 11
// long, yet count as 9.
test.for<[Partial<FeedbackDraft>, string[]]>([
  [{}, []],
  [{ content: '😀'.repeat(9) }, ['再多写几句，至少 10 个字']],
  [{ type: null, content: ' 123456789 ' }, ['先在上方选一个反馈类型', '再多写几句，至少 10 个字']],
  [{ content: '字'.repeat(501) }, ['最多 500 个字']],
  [{ type: 'FEATURE', details: { link: 'x' } }, ['写一下解决什么问题或用在什么场景']],
  [{ type: 'COMPETITOR', details: { link: 'x' } }, ['写一下是哪个功能']],
  [{ type: 'COMPETITOR', details: { feature: '复盘', link: ' ' } }, []],
])('%j waits for %j', ([change, blockers]) => {
  expect(feedbackSubmitBlockers({ ...DRAFT, ...change })).toEqual(blockers);
});

// The last address is 20 characters plus 281, so 301 in all.
test.for([
  [' HTTPS://example.com/a?b ', true],
  ['example.com', false],
  ['https://example.com/a b', false],
  ['http://localhost', false],
  ['http://example.c', false],
  [`https://example.com/${'a'.repeat(281)}`, false],
] as const)('%s is a link: %s', ([text, isLink]) => {
  expect(isFeedbackLink(text)).toBe(isLink);
});

test('a fault goes with its contact and place, an idea with its own details alone', () => {
  // The path itself is not sent; it only decides `page`, here `home` for `/`.
  const { pathname: _, ...attached } = ENV;
  const both = { content: DRAFT.content, ...attached, page: 'home' };
  expect(buildFeedbackPayload(DRAFT, ENV)).toEqual({
    ...both,
    type: 'BUG',
    contact: 'wx-lin',
    module: 'review',
    impact: 'BLOCKER',
    attachErrorLogs: true,
  });
  // `contact`, `module` and `impact` fall away, and the logs stay behind although the draft asks
  // for them. Of the details, the blank `whyUnique` and the competitor's `feature` are dropped.
  expect(buildFeedbackPayload({ ...DRAFT, type: 'FEATURE' }, ENV)).toEqual({
    ...both,
    type: 'FEATURE',
    attachErrorLogs: false,
    details: { scenario: '二面之前' },
  });
});

test('what is too long is cut, and what the server would refuse is left out', () => {
  const body = buildFeedbackPayload(
    { ...DRAFT, content: ` ${'😀'.repeat(501)}`, contact: ' ', screenshots: [...'abcd'] },
    { appVersion: '1 2', platform: 'freebsd', osVersion: '9'.repeat(70), pathname: '/my_page/7' },
  );
  expect(body).toMatchObject({
    content: '😀'.repeat(500),
    screenshots: [...'abc'],
    osVersion: '9'.repeat(64),
    page: 'other',
  });
  // `toMatchObject` passes over extra keys, so absence is checked by itself. `in` would also find
  // a key that is present but undefined.
  expect(['contact', 'appVersion', 'platform'].filter((name) => name in body)).toEqual([]);
});

test('only macOS loses its last zero', () => {
  const labels = ['darwin', 'win32', 'freebsd'].map((platform) => osLabel(platform, '15.0.0'));
  expect(labels).toEqual(['macOS 15.0', 'Windows 15.0.0', '15.0.0']);
});
