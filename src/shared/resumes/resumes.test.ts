/*
 * Covers how résumés are grouped, which may be parsed again, how their times read and what their
 * plain text holds. Two small builders supply complete records, so a case states just the fields
 * it is about.
 */
import { expect, test } from 'vitest';
import { resumePlainText } from './plain-text';
import { canReparse, type Resume } from './resume';
import { groupResumes, shortTimeText } from './resume-group';

function resume(id: string, more: Partial<Resume> = {}): Resume {
  return { id, fileName: `${id}.pdf`, parseStatus: 'COMPLETED', createdAt: '', ...more };
}
/**
 * Without a base the key is left out altogether, not set to undefined.
 */
const tailored = (id: string, baseResumeId?: string): Resume =>
  resume(id, { origin: 'TAILORED', ...(baseResumeId && { baseResumeId }) });

test('tailored versions stand under their base, and alone once it is gone', () => {
  // "a2" comes before its base and must still land under it. "of a version" names "a1", which is
  // tailored itself and so can't serve as a base.
  const list = [
    tailored('a2', 'a'),
    tailored('orphan', 'deleted'),
    resume('a'),
    tailored('a1', 'a'),
    tailored('of a version', 'a1'),
    tailored('no base'),
  ];
  const groups = groupResumes(list).map((group) => [group.resume, ...group.tailored]);
  expect(groups.map((group) => group.map(({ id }) => id))).toEqual([
    ['orphan'],
    ['a', 'a2', 'a1'],
    ['of a version'],
    ['no base'],
  ]);
});

test('only uploaded documents can be parsed again', () => {
  // The capitals in "scan.JPEG" show that the check for images ignores case.
  const list = [resume('a'), resume('b', { fileName: 'scan.JPEG' }), tailored('c', 'a')];
  expect(list.map(canReparse)).toEqual([true, false, false]);
});

test('a short time is local, and empty when it can not be read', () => {
  // Month 2 is March. The date is built from local parts, so the result is the same in each time
  // zone.
  expect(shortTimeText(new Date(2026, 2, 5, 9, 7).toISOString())).toBe('03-05 09:07');
  expect([shortTimeText('soon'), shortTimeText(undefined)]).toEqual(['', '']);
});

test('plain text has a line for whatever says something', () => {
  // Fields and entries of the wrong kind drop out, experience loses its heading with its one empty
  // entry, and skills given as a plain string still make a line.
  const text = resumePlainText({
    basic: { name: ' 林知夏 ', phone: null, email: 'lin@example.com', workYears: 3 },
    education: [{ school: '江南大学', period: '2016-2020' }, {}, 'nonsense'],
    experience: [{}],
    projects: [
      { name: '结算台', role: '负责人', techStack: ['React', '', 'Go'], description: '甲\n乙' },
    ],
    skills: 'TypeScript',
  });
  expect(text.split('\n')).toEqual([
    '林知夏 · lin@example.com · 3 年 工作经验',
    '',
    '教育经历',
    '江南大学  2016-2020',
    '',
    '项目经历',
    '结算台 · 负责人',
    'React、Go',
    '甲',
    '乙',
    '',
    '技能',
    'TypeScript',
  ]);
  expect([null, 'text', [], {}].map(resumePlainText)).toEqual(['', '', '', '']);
});
