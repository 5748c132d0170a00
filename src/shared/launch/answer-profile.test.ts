/*
 * Pins down what is guessed from a job's title and description: its category, its hiring mode, the
 * student depth and the hint that explains the mode. The tables set titles against descriptions
 * that pull the other way. The last test goes through the lists of rounds for every mode and
 * category.
 */
import { expect, test } from 'vitest';
import {
  campusModeHint,
  detectHiringMode,
  guessPositionCategory,
  guessStudentDepth,
  POSITION_CATEGORIES,
} from './answer-profile';
import { roundOptions } from './round-presets';

// "HR" leaves the decision to the description, while "财务" settles on "other" itself, so the same
// React text counts only for the first.
test.each([
  ['Product Designer', '', 'product'],
  ['HR', '负责 React 开发', 'tech'],
  ['财务', '负责 React 开发', 'other'],
  ['HR', '', 'other'],
  // In a description, one word is chance, and some stand there in any trade.
  ['护士', '保障患者安全，熟练使用办公软件', 'other'],
  ['店员', '销售糕点，销售饮料', 'other'],
  ['管培生', '在门店轮岗，学习销售和品牌推广，会用软件做数据表', 'business'],
  ['驻场人员', '用 Java 开发后端，配合运营和市场', 'tech'],
])('%s with "%s" is %s', (position, jd, category) => {
  expect(guessPositionCategory(position, jd)).toBe(category);
});

// The depth is guessed even for experienced jobs, where it falls back to "student-intern". The
// hint names the first hit in the keyword list's order, not the text's: "实习" comes before "应届". A
// class year alone makes a job campus but is no keyword, so its hint stays empty.
test.each([
  ['Internal Tools Engineer', '', 'experienced', 'student-intern', ''],
  ['2026 届 前端', '', 'campus', 'student-fresh', ''],
  ['Java Intern', '', 'campus', 'student-intern', '检测到关键词 "intern" → 校招模式'],
  ['前端', '面向应届生，有实习经历', 'campus', 'student-fresh', '检测到关键词 "实习" → 校招模式'],
  // The title says more than the description, which may name students in passing.
  [
    '前端实习生',
    '面向2027届，应届生优先',
    'campus',
    'student-intern',
    '检测到关键词 "实习" → 校招模式',
  ],
  ['高级前端工程师', '参与校招面试', 'experienced', 'student-intern', ''],
  ['高级中学教师', '面向应届生', 'campus', 'student-fresh', '检测到关键词 "应届" → 校招模式'],
  ['前端', '有带实习生经验者优先', 'experienced', 'student-intern', ''],
  ['护士', '带教新入职护士及实习护士', 'experienced', 'student-intern', ''],
  ['护士', '承担实习护士、进修护士带教', 'experienced', 'student-intern', ''],
  ['实习带教老师', '', 'experienced', 'student-intern', ''],
  ['实习护士', '专人带教', 'campus', 'student-intern', '检测到关键词 "实习" → 校招模式'],
  ['带货主播（实习）', '', 'campus', 'student-intern', '检测到关键词 "实习" → 校招模式'],
  ['护士', '带薪实习，专人带教', 'campus', 'student-intern', '检测到关键词 "实习" → 校招模式'],
])('%s with "%s" is hired as %s', (position, jd, mode, depth, hint) => {
  const detected = detectHiringMode(position, jd);
  expect([
    detected,
    guessStudentDepth(position, jd),
    campusModeHint(detected, null, position, jd),
  ]).toEqual([mode, depth, hint]);
});

test.each(['campus', 'experienced'] as const)('no list of %s rounds has a round twice', (mode) => {
  for (const category of POSITION_CATEGORIES) {
    const rounds = roundOptions(mode, category);
    // A set drops repeats, so a smaller size means a duplicate. Labels are checked as well, since
    // two keys could share one.
    expect(new Set(rounds.map(({ key }) => key)).size).toBe(rounds.length);
    expect(new Set(rounds.map(({ label }) => label)).size).toBe(rounds.length);
  }
});
