/*
 * Pairs raw console messages and source locations with what may be sent of them. Two more tests
 * guard the order of scrubbing and cutting, and the time that a very long word takes.
 */
import { expect, test } from 'vitest';
import { scrubConsoleMessage, scrubSourceLocation } from './console-report';

// The number 138123456789 has twelve digits and 12012345678 has a 2 in second place, so neither
// counts as a mobile number.
test.each([
  ['回答「我在上家公司负责支付」失败，联系 13812345678', '回答"…"失败，联系 [phone]'],
  ['no user zhang.san+hr@mail.example.cn here', 'no user [email] here'],
  [`Can't parse "张三's résumé"`, `Can't parse "…"`],
  [`回答「I'm 张三」失败: can't parse`, `回答"…"失败: can't parse`],
  ['“一”和‘二’和""', '"…"和"…"和"…"'],
  ['"first line\nsecond"', '"first line\nsecond"'],
  ['order 138123456789, id 12012345678', 'order 138123456789, id 12012345678'],
  ['at file:///Users/zhangsan/app/a.js:3', 'at file://~/app/a.js:3'],
  ['no C:\\Users\\San Zhang\\AppData\\a.js', 'no ~\\AppData\\a.js'],
  ['/home/zhangsan is full', '~ is full'],
  [undefined, ''],
  [404, '404'],
])('the message %j is sent as %j', (raw, sent) => {
  expect(scrubConsoleMessage(raw)).toBe(sent);
});

test('a message is cut after the scrubbing, so that half a number cannot slip through', () => {
  // The 195 letters and a blank leave room for four of the 200 characters, hence "[pho"; cutting
  // first would leave "1381", which no pattern recognises.
  const message = `${'x'.repeat(195)} 13812345678 ${'y'.repeat(300)}`;
  expect(scrubConsoleMessage(message)).toBe(`${'x'.repeat(195)} [pho`);
});

test('a message of one endless word holds nobody up', () => {
  // These are 300,000 word characters without an "@"; a pattern that started again from each of
  // them would need quadratic time.
  expect(scrubConsoleMessage('5f1c0d'.repeat(50_000))).toHaveLength(200);
});

test.each([
  [
    'file:///Applications/Quorvel.app/Contents/Resources/app.asar/dist/renderer/a.js?v=3#top',
    '<app>/dist/renderer/a.js',
  ],
  ['C:\\Programs\\Quorvel\\resources\\App.asar.unpacked\\lib\\x.js', '<app>/lib/x.js'],
  ['file:///C:/Users/San%20Zhang/app/index.js', '~/app/index.js'],
  ['file:///Users/zhangsan/app/index.js', '~/app/index.js'],
  ['/home/zhangsan/app/index.js', '~/app/index.js'],
  ['http://127.0.0.1:5173/src/pages/index.tsx?t=17', '/src/pages/index.tsx'],
  ['https://quorvel.example/of/zhang@mail.cn/a.js', 'https://quorvel.example/of/[email]/a.js'],
  [undefined, ''],
])('the location %j is sent as %j', (raw, sent) => {
  expect(scrubSourceLocation(raw)).toBe(sent);
});
