/*
 * Checks what becomes of a parsed résumé on its way to paper, to the clipboard and into a file
 * name. Many cases put the same data through two writers and expect one answer, so a change to how
 * marks, skills or years are read has to hold for both. The rest covers escaping, unreadable
 * sections and the cleaning of names.
 */
import { expect, test } from 'vitest';
import { resumeOutline } from './outline';
import { pdfFileName, pdfTitle, safePdfName } from './pdf-file';
import { resumePlainText } from './plain-text';
import { buildResumeHtml, resumePdfPlainText } from './printed';

// Each row pairs a description with the bullets it should give. A leading number goes only where
// it is a list mark: "1. 3 年以上经验" keeps its 3, and "1.5 倍吞吐" stays whole. Numbers that count on
// within a line stay, as does a row of dots such as "●●●○".
test.each([
  ['1. 负责A\n2、负责B\r\n\n- 负责C\n• 3） 负责D', ['负责A', '负责B', '负责C', '负责D']],
  ['2023年起负责平台', ['2023年起负责平台']],
  ['1.5 倍吞吐\n- 30% 的增长', ['1.5 倍吞吐', '30% 的增长']],
  ['1. 3 年以上经验', ['3 年以上经验']],
  ['· .NET 迁移', ['.NET 迁移']],
  ['● 甲\n○ 乙\n◆丙\n■ 丁\n▪ 戊\n➢ 己\n✔\uFE0F 庚\n\uF0B7 辛', [...'甲乙丙丁戊己庚辛']],
  ['⼤数据平台\n●⾯试\n⻓期', ['大数据平台', '面试', '长期']],
  ['（1）甲\n(2) 乙\n③丙\n– 丁\n* **戊**\n（6）3 年', [...'甲乙丙丁戊', '3 年']],
  [
    '• 1. 排课；2. 家校沟通\n3、总结 4、归档\n①会Go②会画图',
    ['1. 排课；2. 家校沟通', '3、总结 4、归档', '①会Go②会画图'],
  ],
  [
    '1、用过 EC2、S3\n1、第2、第3名\n1、有 2.5 年经验\n2. 分组：1. 甲 2. 乙',
    ['用过 EC2、S3', '第2、第3名', '有 2.5 年经验', '分组：1. 甲 2. 乙'],
  ],
  ['（2023）年度员工\n●●●○ 英语\n**2**', ['（2023）年度员工', '●●●○ 英语', '2']],
])('%j loses its list marks and keeps its figures', (description, lines) => {
  expect(resumeOutline({ experience: [{ description }] }).experience[0]?.bullets).toEqual(lines);
});

// Sentences get a line each only when they are more than half of the skills. "熟悉 Java，了解 JVM"
// beside "Go" is one of two, a tie, so both share one line. Remarks behind "其他：" that end in a
// full stop take a last line of their own.
test.each([
  ['React\nVue（Hooks、Router）\n英语：六级\n熟悉 Linux，会用 Docker', 1],
  ['微信小程序开发与运营\n数据结构与算法分析\nSpring Cloud Alibaba', 1],
  ['熟悉 Java 基础，了解 JVM\n熟练掌握 React 全家桶及其原理\nDocker', 3],
  ['编程语言：Java、Go\n数据库：MySQL、Redis', 2],
  ['Java（熟悉集合、多线程，了解 JVM 内存模型）\nMySQL：能独立完成索引优化', 2],
  ['Proficient in Python, Go and SQL\nBuilt pipelines, from plan to release\nGit', 3],
  ['熟悉 Java，了解 JVM\nGo', 1],
  ['熟悉 Java、Go\n了解 Redis\nDocker\n精通 SQL，能调优\n熟悉 Linux，会用 Git', 5],
  ['React\n软件设计师\n其他：做事细致，遇事不慌。乐于学习，也能吃苦。', 2],
  ['React\n其他：Git、Docker', 1],
  ['熟练使用 Word\nExcel\n透视表。', 1],
  ['熟悉 Java，会写脚本。\n了解 Go，能改代码。\nGit', 3],
  ['护士执业资格证\n能熟练完成静脉输液，一次穿刺成功率高。\n熟悉急诊分诊，能值夜班。', 3],
  ['英语流利，能陪同外宾\n教师资格证\n熟悉 Vue 等框架\n有耐心，会倾听\n会带班，能写教案', 5],
  ['普通话二级甲等\nPython 等级考试三级\n板书工整，语速适中\n有耐心，会倾听\n会带班，能写教案', 5],
])('the skills %j take %i lines below their heading, in either copied text', (skills, lines) => {
  const parsed = { skills: skills.split('\n') };
  const texts = [resumePdfPlainText(parsed), resumePlainText(parsed)];
  // With skills alone, both texts begin with the heading, so the lines less one are those below
  // it.
  expect(texts.map((text) => text.split('\n').length - 1)).toEqual([lines, lines]);
});

test('the copied text has what the paper has, in its order', () => {
  // The keys stand in reverse of the printed order, so the order can't come from the input. The
  // blank skill and the 7 leave no trace, an achievement displaces the description, and education,
  // with one empty entry, loses its heading too.
  const parsed = {
    skills: ['React', ' ', 7, '熟练使用：\n● Go\n● Rust'],
    projects: [
      { name: '结算台', achievement: '快了一倍', description: '不出现' },
      { name: '大屏', role: '开发', period: '2022', description: '1. 画图' },
    ],
    experience: [{ company: '青禾', period: '2023 - 至今', description: '2023年起带队' }, {}],
    education: [{}],
    basic: { name: ' 林知夏 ', email: 'lin@example.com', workYears: 6 },
  };
  expect(resumePdfPlainText(parsed)).toBe(`林知夏
lin@example.com

工作经历
青禾  2023 - 至今
· 2023年起带队

项目经历
结算台
· 快了一倍
大屏 · 开发  2022
· 画图

技能
React、熟练使用：Go、Rust`);
});

// A bare "3" gains both the unit and the suffix, "6 年" just the suffix, and "5年工作经验" stays as it
// is. Zero, a dash and an empty value leave nothing.
test.each([
  ['3', '3 年 工作经验'],
  ['3.5', '3.5 年 工作经验'],
  ['3-5', '3-5 年 工作经验'],
  ['5+', '5+ 年 工作经验'],
  ['6 年', '6 年 工作经验'],
  ['近三年半', '近三年半 工作经验'],
  ['1年以下', '1年以下 工作经验'],
  ['3～5年', '3～5年 工作经验'],
  ['2019.07 至今', '2019.07 至今 工作经验'],
  ['0.5 年', '0.5 年 工作经验'],
  ['5年工作经验', '5年工作经验'],
  ['2年实习', '2年实习'],
  ['应届生', '应届生'],
  ['0 年', ''],
  ['无工作经验', ''],
  ['-', ''],
  ['', ''],
])('%j years are printed and copied as %j', (workYears, contact) => {
  const parsed = { basic: { workYears } };
  expect([resumeOutline(parsed).contact, resumePlainText(parsed)]).toEqual([contact, contact]);
});

test('nothing of a résumé becomes markup', () => {
  const tag = '<b>x</b>';
  const entry = { school: tag, company: tag, name: tag, period: tag, description: tag };
  const lists = { education: [entry], experience: [entry], projects: [entry], skills: [tag] };
  const html = buildResumeHtml({ basic: { name: tag, phone: tag }, ...lists }, tag);
  expect(html).not.toContain('<b>');
  // The escaped name has to be there, too; otherwise dropping the text altogether would pass.
  expect(html).toContain('<h1>&lt;b&gt;x&lt;/b&gt;</h1>');
});

test('an empty résumé is a heading; one with a section that can’t be read is not printed', () => {
  // Null counts as an absent list and passes the check, while a non-empty string in place of a
  // list throws.
  expect(buildResumeHtml({ skills: null }, '')).toContain('<body><h1>简历</h1></body>');
  expect(() => buildResumeHtml({ experience: '三年' }, '')).toThrow('experience is no list');
});

// In the first row the slash, colon and question mark go, then the leading dots, then the old
// extension in whatever case. The cut to 80 characters comes before ".pdf" is added, so a long
// name keeps its extension.
test.each([
  ['../报告:终稿?.PDF', '报告终稿.pdf'],
  [' . .', '简历.pdf'],
  ['a\r\n\tb', 'a b.pdf'],
  ['长'.repeat(90), `${'长'.repeat(80)}.pdf`],
])('the name %j is saved as %j', (asked, safe) => {
  expect(safePdfName(asked)).toBe(safe);
});

test('a file is named after the person and the job', () => {
  const name = pdfFileName('张三', undefined, ' 前端 /  全栈 ');
  expect([name, pdfTitle(name)]).toEqual([
    '张三-前端 全栈.pdf',
    '张三-前端 全栈 · Quorvel 辅助生成',
  ]);
  expect(pdfFileName('', '', '')).toBe('简历.pdf');
});
