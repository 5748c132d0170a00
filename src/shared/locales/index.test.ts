import { expect, it } from 'vitest';
import { CATALOGS } from './index';

type Tree = { readonly [name: string]: string | Tree };

const textsOf = (tree: Tree, path = ''): [key: string, text: string][] =>
  Object.entries(tree).flatMap(([name, member]) =>
    typeof member === 'string'
      ? [[path + name, member] as [string, string]]
      : textsOf(member, `${path}${name}.`),
  );

const chinese = new Map(textsOf(CATALOGS['zh-CN']));
const english = new Map(textsOf(CATALOGS.en));

it('has the same keys in both languages, in the same order', () => {
  expect([...english.keys()]).toEqual([...chinese.keys()]);
});

it('has a Chinese text for every key', () => {
  expect([...chinese].filter(([, text]) => text.trim() === '')).toEqual([]);
});

it.each<[why: string, key: string, wording: RegExp]>([
  [
    'tells a missing interview from other failures by the server’s own words',
    'system.interviewNotFound',
    /^面试记录不存在$/,
  ],
  ['shows a result that begins with a tick as a success', 'audio.picker.previewOk', /^✓/],
  [
    'explains a conflict in detail when the message says this',
    'auth.oauth.boundElsewhere',
    new RegExp(CATALOGS['zh-CN'].auth.oauth.conflictShort),
  ],
  [
    'offers to start again when the message says this',
    'auth.oauth.expired',
    new RegExp(CATALOGS['zh-CN'].auth.oauth.statusExpired),
  ],
])('%s', (_, key, wording) => {
  expect(chinese.get(key)).toMatch(wording);
});
