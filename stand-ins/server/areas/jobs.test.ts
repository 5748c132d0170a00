/*
 * Runs the job endpoints through a real server and client, and calls the extraction, matching and
 * wording functions directly where a table of texts says more than a request. The tables pin down
 * how advertisements are read, then how demands are judged against a résumé, and the later tests
 * follow a tailored version from proposal to finalised text. One server serves the whole file, and
 * its state is reset before every test, since several tests change or delete the same seeded job.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { JobTarget, JobTargetDetail } from '#shared/jobs/job-target';
import { jobPrefill } from '#shared/jobs/prefill';
import type { TailoredResume } from '#shared/jobs/tailor';
import type { ParsedResume, Resume } from '#shared/resumes/resume';
import type { ScheduleList } from '#shared/schedule/round';
import { LOGIN } from '../seed';
import { startServer } from '../server';
import { TestClient } from '../test-client';
import { extractJob } from './jobs-extraction';
import { matchResume, requirementsOf } from './jobs-matching';
import { SAMPLE_WORDINGS } from './jobs-sample-wordings';
import { SEED_JOB_TARGETS } from './jobs-seed';
import { applyLines, proposeLines, wording } from './jobs-wording';
import { SEED_RESUMES } from './resumes-seed';

const JOB = `/job-targets/${SEED_JOB_TARGETS[0]?.id}`;
const resumeId = SEED_RESUMES[0]?.id;

const server = await startServer();
const client = new TestClient(server.url);
afterAll(() => server.close());
beforeEach(() => {
  server.steer.reset();
  client.token = server.steer.signIn(LOGIN.phone, 'a'.repeat(64)).token;
});

/**
 * Gives the error code alone; the upload test expects null for a request that succeeds.
 */
const codeOf = async (route: string, body?: unknown) => (await client.send(route, body)).errorCode;
/**
 * btoa throws on characters beyond Latin-1, so Chinese text cannot be passed as content here.
 */
const file = (fileName: string, content: string) => ({ fileName, fileBase64: btoa(content) });

test('an upload is refused for its format, its content, and while another is being read', async () => {
  const upload = (name: string, content: string) =>
    codeOf('POST /resumes/upload', file(name, content));
  // The awaits run in order, which the last two need: the third upload is accepted and is still
  // being read when the fourth arrives. The second has a fitting name but content that cannot be
  // parsed.
  expect([
    await upload('a.txt', 'text'),
    await upload('a.pdf', 'text'),
    await upload('a.pdf', '%PDF'),
    await upload('b.pdf', '%PDF'),
  ]).toEqual(['RESUME_FORMAT_UNSUPPORTED', 'RESUME_PARSE_FAILED', null, 'RESUME_PARSE_BUSY']);
});

test('an advertisement gives its fields, without the recruiter’s contacts', async () => {
  const text =
    '青禾网络\n招聘：测试工程师，2027 届\n地点：上海市长宁区，可远程\n截止：2026年9月1日\n电话 13800001111';
  // The expected values are derived, not copied: "2027 届" makes it a campus job, the written date
  // becomes an ISO date, and the phone number is taken out of the description and counted once.
  expect(await client.ask('POST /job-targets/extract/text', { text })).toMatchObject({
    company: '青禾网络',
    position: '测试工程师',
    city: '上海市长宁区',
    jobType: 'CAMPUS',
    deadline: '2026-09-01',
    jdContent: expect.not.stringContaining('1380'),
    redactedCount: 1,
  });
  expect(await codeOf('POST /job-targets/extract/text', { text: '你好' })).toBe(
    'JOB_EXTRACT_EMPTY',
  );
});

// Columns are the text, the position and the company. An empty position still means that an
// advertisement was recognised, while null means that no employer could be named. Companies in the
// text are not always the employer: a staffing agency that signs, or a firm once served, gives
// null, whereas a clothing firm that signs is taken. Headcounts, pay, urgency marks and graduation
// years are kept out of the position.
test.each([
  ['仁和医院招聘临床护士5人\n月薪6-9K，包吃住', '临床护士', '仁和医院'],
  ['因业务发展需要，现诚聘会计2名', '会计', null],
  ['诚聘前端开发\n轻舟科技 · 北京\n职位描述\n与产品经理、设计师合作', '前端开发', '轻舟科技'],
  ['数据分析师 15-25K·14薪\n上海 3-5年 本科\n云梯数据 B轮', '数据分析师', '云梯数据'],
  ['【急聘】销售代表\n康诺医疗 | 广州\n底薪加提成，有经验优先', '销售代表', '康诺医疗'],
  ['📌 招聘岗位：小学语文老师（2名）\n学校：明德实验学校', '小学语文老师', '明德实验学校'],
  [
    '海川机械（苏州）有限公司\n机械工程师\n岗位要求\n3年以上设计经验',
    '机械工程师',
    '海川机械（苏州）有限公司',
  ],
  [
    'Senior Backend Engineer\nRequirements\n- Experience with Java',
    'Senior Backend Engineer',
    null,
  ],
  ['【校招】信息安全工程师（急聘）\n蓝盾网络 | 成都\n要求：本科', '信息安全工程师', '蓝盾网络'],
  [
    '【实习】新媒体运营\n【公司名称】青柠传媒有限公司\n要求：大专',
    '新媒体运营',
    '青柠传媒有限公司',
  ],
  ['研发工程师-2027届校招\n远山科技\n要求：本科', '研发工程师', '远山科技'],
  ['华瑞集团2027年校园招聘公告\n一、公司简介\n成立于1958年', '', '华瑞集团'],
  ['岗位职责：\n1. 负责公司招聘工作；\n任职要求：\n1. 熟悉劳动法', '', null],
  ['您好，有个Java的机会，客户是上市公司，月薪30K，要求三年经验', '', null],
  ['招会计2名\n要求：本科\n周女士 青禾（苏州）服饰有限公司', '会计', '青禾（苏州）服饰有限公司'],
  ['招会计2名\n要求：本科\n服务过远山贸易有限公司\n李静 锐才人力资源有限公司', '会计', null],
  ['前端\n上海·长宁区·中山公园\n远山科技\n要求：本科', '前端', '远山科技'],
  ['前端\n上海 · 长宁区 · 中山公园\n要求：本科', '前端', null],
  ['幼师\n上海·童心幼儿园\n要求：大专', '幼师', '童心幼儿园'],
  ['苏州·吴中区·童心幼儿园招聘幼师\n要求：大专', '幼师', '童心幼儿园'],
  ['远山科技·杭州市·前端工程师\n要求：本科', '前端工程师', '远山科技'],
  ['2027届校园招聘-管理培训生\n要求：本科', '管理培训生', null],
  ['仓库管理员\n负责收发货和盘点，能吃苦，会用Excel优先', '仓库管理员', null],
])('an advertisement of any trade is read: %j', (text, position, company) => {
  expect(extractJob(text)).toMatchObject({ position, company });
});

// Words about interns or years count only when they describe the person wanted. Experience in
// guiding interns gives UNKNOWN, a service period of "3年以上" does not make a graduate post SOCIAL,
// and an intern post stays INTERN though it names a graduating year.
test.each([
  ['招聘前端，有带实习生经验者优先', 'UNKNOWN'],
  ['前端校招，有实习经历优先', 'CAMPUS'],
  ['招聘应届教师，服从3年以上服务期', 'CAMPUS'],
  ['招聘前端实习生，面向2027届', 'INTERN'],
  ['招聘护士，三年以上经验，带教实习护士', 'SOCIAL'],
  ['审计助理（2027届）\n可提前实习', 'CAMPUS'],
  ['管培生\n面向2027届，导师有10年以上经验', 'CAMPUS'],
])('an advertisement says who is wanted: %s', (text, jobType) => {
  // Every row gets the same closing demand, so the rows differ in the wording under test alone.
  expect(extractJob(`${text}\n岗位要求：本科`)).toMatchObject({ jobType });
});

// A street address is cut down to its city, without the "市". The text stays whole where no single
// city can be told: a street named after a city, two cities side by side, or a shop whose name
// merely contains "市".
test.each([
  ['杭州市滨江区江南大道588号，近地铁5号线、6号线', '杭州'],
  ['昆明市五华区北京路', '昆明'],
  ['上海浦东新区世纪大道100号', '上海'],
  ['西藏自治区拉萨市北京中路1号', '西藏自治区拉萨'],
  ['南京东路100号', '南京东路100号'],
  ['北京市、上海市', '北京市、上海市'],
  ['永辉超市2号店', '永辉超市2号店'],
])('of the place "%s" the city is kept: %s', (place, city) => {
  expect(extractJob(`岗位：会计\n工作地点：${place}`)).toMatchObject({ city });
});

// Undefined is what the extract endpoints turn into JOB_EXTRACT_EMPTY. These texts hold job words,
// times or addresses, yet offer no job.
test.each([
  '前端工程师的面试一般会问什么问题？',
  '明天下午三点跟产品经理开会',
  '杭州市西湖区文三路100号',
  '我负责前端，有经验的同事都在忙',
])('what is no advertisement gives no job: %s', (text) => {
  expect(extractJob(text)).toBeUndefined();
});

// The same job under differing headings and orders. Pay, benefits, age limits, the workplace and
// the page furniture of job sites must all drop out, and demands lead even where the duties are
// written first.
test.each([
  `会计 5-7K
薪资：5-7K
一、岗位职责
1、编制财务报表；
【任职要求】
1、大专以上学历
2、3年以上会计经验；
工作地点：杭州
你还需要：
3、细心
福利待遇
五险一金，节日礼品`,
  `会计\n工作内容：编制财务报表\n我们希望你\n- 大专以上学历\n- 3年以上会计经验\n- 细心\n我们提供\n- 双休`,
  '会计\n你要做的事\n- 编制财务报表\n我们期待的你\n- 大专以上学历，年龄不限\n- 3年以上会计经验，细心',
  '会计\n你将会：编制财务报表\n你需要具备：大专以上学历，25-45岁\n3年以上会计经验\n应届生亦可\n青禾服饰有限公司',
  '任职要求\n大专以上学历\n3年以上会计经验\n岗位职责\n编制财务报表\n青禾直聘 安全提示\n严禁扣押求职者证件',
  '任职要求\n大专以上学历\n3年以上会计经验\n岗位职责\n编制财务报表\n竞争力分析\n加载中...',
  '职位描述\n竞争力分析\n安全提示\n大专以上学历\n3年以上会计经验\n编制财务报表\n竞争力分析\n加载中...',
  '岗位职责\n编制财务报表\n安全提示\n任职要求\n大专以上学历\n3年以上会计经验\n竞争力分析\n加载中...',
])('what is asked for comes before the duties, and nothing else counts', (jd) => {
  // "细心" occurs in some of the texts only, so it is left out to let one expectation serve all.
  expect(requirementsOf(jd).filter((one) => one !== '细心')).toEqual([
    '大专以上学历',
    '3年以上会计经验',
    '编制财务报表',
  ]);
});

// "1.3年以上" is item 1 asking for 3 years, not 1.3 years. A comma parts two separate demands, but
// traits stay together, as do a degree and its major, and a remark that any major will do is
// dropped.
test.each([
  ['1.3年以上带班经验', ['3年以上带班经验']],
  ['3年以上带班经验，有主班经验优先', ['3年以上带班经验', '有主班经验优先']],
  ['责任心强，能吃苦耐劳', ['责任心强，能吃苦耐劳']],
  ['本科以上学历，会计专业', ['本科以上学历，会计专业']],
  ['熟悉仓库管理，包括但不限于盘点，专业不限', ['熟悉仓库管理，包括但不限于盘点']],
])('each demand is judged by itself: %s', (line, demands) => {
  expect(requirementsOf(`任职要求：\n${line}`)).toEqual(demands);
});

/**
 * The skills are chosen to be confusable: single letters and short words that also occur inside
 * others, a certificate still in progress, and an entry that mixes a hobby with traits. Of the
 * duties, just those in the description count as work done.
 */
const NURSE: ParsedResume = {
  basic: { workYears: '5 年' },
  education: [{ school: '江城护理学院', major: '护理', degree: '本科' }],
  experience: [
    {
      company: '仁和医院',
      title: '护士',
      description: '每天完成静脉输液和采血。\n负责分诊、换药和消毒',
    },
  ],
  skills: [
    '护士执业证书',
    '心电图',
    'Excel',
    'PS',
    'C1驾照',
    'Word',
    'R',
    'CET-4',
    'Care of the old',
    '主管护师（已过 3 科）',
    '熟练掌握伤口缝合，石膏固定',
    '其他：会弹钢琴。做事细致，善于安抚家属。',
  ],
};

// Columns are the demand, the list it must land in, and the evidence quoted. Work, education or a
// certificate can match; a skill that is merely listed gives "unstated", as with "心电图". A lower
// grade than the one asked for is quoted but also stays "unstated": CET-4 for CET-6, or C1 for A1.
// Short names must stand as words of their own, so "R" is found in "会用R做统计" but not in "Good
// knowledge of the law".
test.each([
  ['3年以上工作经验', 'matched', '5 年工作经验'],
  ['3-5年工作经验', 'matched', '5 年工作经验'],
  ['至少3年工作经验', 'matched', '5 年工作经验'],
  ['At least 3 years of work experience', 'matched', '5 年工作经验'],
  ['八年以上护士经验', 'missing', undefined],
  ['3年以上Java开发经验', 'missing', undefined],
  ['3年以上会计经验', 'missing', undefined],
  ['能独立完成静脉输液', 'matched', '每天完成静脉输液和采血'],
  ['大专及以上学历，护理专业', 'matched', '江城护理学院 · 护理 · 本科'],
  ['硕士及以上学历', 'missing', undefined],
  ['大专以上学历，会计专业', 'unstated', '江城护理学院 · 护理 · 本科'],
  ['持有护士执业证', 'matched', '护士执业证书'],
  ['有教师资格证', 'missing', undefined],
  ['会看心电图', 'unstated', '只在技能里提到 心电图'],
  ['会石膏固定', 'unstated', '只在技能里提到 熟练掌握伤口缝合，石膏固定'],
  ['能安抚家属', 'unstated', undefined],
  ['会弹钢琴', 'unstated', '只在技能里提到 会弹钢琴'],
  ['熟练使用excel', 'unstated', '只在技能里提到 Excel'],
  ['会用PS', 'unstated', '只在技能里提到 PS'],
  ['有C1驾照', 'matched', 'C1驾照'],
  ['有A1驾照', 'unstated', 'C1驾照'],
  ['主管护师职称', 'unstated', '主管护师（已过 3 科）'],
  ['每天核算工资', 'missing', undefined],
  ['有爱心，沟通能力强', 'unstated', undefined],
  ['喜欢孩子', 'unstated', undefined],
  ['开发孩子喜欢阅读的课程', 'missing', undefined],
  ['3年以上静脉治疗经验', 'unstated', '每天完成静脉输液和采血'],
  ['熟悉HIS系统和心电图', 'unstated', '只在技能里提到 心电图'],
  ['会用Word2019', 'unstated', '只在技能里提到 Word'],
  ['会用WordPress', 'missing', undefined],
  ['英语CET-6', 'unstated', 'CET-4'],
  ['大学英语四级', 'matched', 'CET-4'],
  ['英语四级或六级', 'matched', 'CET-4'],
  ['会开车', 'matched', 'C1驾照'],
  ['有执业证', 'unstated', '护士执业证书'],
  ['有护师证或护士执业证', 'matched', '护士执业证书'],
  ['有护士执业证、C1驾照', 'matched', '护士执业证书、C1驾照'],
  ['熟练使用办公软件', 'unstated', '只在技能里提到 Excel'],
  ['和 London office 对接', 'missing', undefined],
  ['每天为病人换药，保持清洁', 'unstated', '负责分诊、换药和消毒'],
  ['和换药室、药房配合', 'missing', undefined],
  ['会用R做统计', 'unstated', '只在技能里提到 R'],
  ['Good knowledge of R', 'unstated', '只在技能里提到 R'],
  ['Good knowledge of the law', 'missing', undefined],
  ['熟悉React', 'missing', undefined],
  ['熟悉C语言', 'missing', undefined],
])('a nurse who is asked for %s: %s', (requirement, list, evidence) => {
  // With the level taken off, the rest are lists. Comparing all pairs with a single one proves
  // that the demand landed in one list, and once.
  const { level: _, ...lists } = matchResume(`任职要求：\n${requirement}`, NURSE);
  const found = Object.entries(lists).flatMap(([name, items]) =>
    items.map((item) => [name, item.evidence]),
  );
  expect(found).toEqual([[list, evidence]]);
});

// Without a stated number of years, the described infusion work still matches, while a demand for
// years in general becomes "unstated" and not "missing".
test('somebody whose résumé names no years isn’t held to have none', () => {
  const { basic: _, ...undated } = NURSE;
  expect(matchResume('任职要求：3年以上静脉输液经验', undated).matched).toHaveLength(1);
  expect(matchResume('任职要求：至少3年工作经验', undated).unstated).toHaveLength(1);
});

// "会计师" occurs in the résumé solely as part of the name of a kind of firm.
test('whoever works with accountants isn’t certified as one', () => {
  const resume = { experience: [{ description: '对接会计师事务所年审' }] };
  expect(matchResume('任职要求：中级会计师', resume).missing).toHaveLength(1);
});

test('wishes and courses prove nothing', () => {
  // The degree field carries course names after the "；", and both skills are aims. The courses
  // must not reach the evidence, which ends at "本科".
  const resume = {
    education: [
      { school: '江州大学', major: '中文', degree: '本科；主修课程：会计学、硕士先修课' },
    ],
    skills: ['目标是考取中级会计师。', '希望往团队管理方向发展。'],
  };
  const jd = '任职要求：\n硕士\n会计专业\n中级会计师\n有团队管理经验';
  const { matched, unstated } = matchResume(jd, resume);
  // Four demands go in, none is matched and three are unstated. The last undefined shows that a
  // wish to move into management is not even quoted.
  expect([matched, unstated.map(({ evidence }) => evidence)]).toEqual([
    [],
    ['江州大学 · 中文 · 本科', '目标是考取中级会计师', undefined],
  ]);
});

test('an analysis grows stale with the description, and needs one', async () => {
  // Read anew on each call, because staleness belongs to the state of the job at the time of
  // reading.
  const isStale = async () => (await client.ask<JobTargetDetail>(`GET ${JOB}`)).analyses[0]?.stale;
  expect(await isStale()).toBe(false);
  await client.ask(`PATCH ${JOB}`, { jdContent: null });
  expect(await isStale()).toBe(true);
  expect(await codeOf(`POST ${JOB}/match`, { resumeId })).toBe('JOB_TARGET_NO_JD');
});

test('one key makes one version, which is final only with its figures, and outlives its job', async () => {
  const generate = { resumeId, requestKey: crypto.randomUUID() };
  const { id } = await client.ask<TailoredResume>(`POST ${JOB}/tailor`, generate);
  // The repeat must not add a version; the single entry expected in the job's tailored list below
  // proves it.
  await client.ask(`POST ${JOB}/tailor`, generate);
  // Sends one verdict, so the remaining lines stay pending and keep their original text.
  const finalize = (line: object) =>
    client.send(`PUT /job-targets/tailored/${id}`, { lines: [line], finalize: true });

  // The suggestion still holds the placeholder, so accepting it unchanged cannot be final, and the
  // answer names the line to fill.
  expect(await finalize({ id: 'line-2', state: 'ACCEPTED' })).toMatchObject({
    errorCode: 'TAILOR_PLACEHOLDER_UNFILLED',
    lineIds: ['line-2'],
  });
  // "$&" would become the matched text if it were passed to replace as a string. applyLines
  // returns it from a function, so it must come out literally.
  await finalize({ id: 'line-2', state: 'EDITED', edited: '省了 $& 三成' });
  const job = await client.ask<JobTarget>(`GET ${JOB}`);
  expect(job).toMatchObject({ defaultResumeId: id, tailored: [{ id, finalized: true }] });
  const { schedules } = await client.ask<ScheduleList>('GET /job-schedules');
  const planned = schedules.filter((one) => one.job.id === job.id && one.status === 'SCHEDULED');
  // Both scheduled rounds of the job now prefill with the finalised version.
  expect(planned.map((round) => jobPrefill(job, round.resumeId).resumeId)).toEqual([id, id]);

  // Deleting the job leaves the résumé in the library. Its first description was never accepted
  // and is unchanged; the second is the edited text.
  await client.ask(`DELETE ${JOB}`);
  const { parsedData } = await client.ask<Resume>(`GET /resumes/${id}`);
  expect(parsedData?.experience?.map(({ description }) => description)).toEqual([
    SEED_RESUMES[0]?.parsedData?.experience?.[0]?.description,
    '省了 $& 三成',
  ]);
});

/**
 * Some lines must get no proposal: a heading that ends in a colon, one of just four characters,
 * and two that already have a figure.
 */
const SHOP: ParsedResume = {
  experience: [
    {
      description:
        '负责门店选址\n负责各门店\n带教店员。\n- 负责各门店\n工作职责：\n主要业绩\n- 每月盘点 3 次',
    },
    { description: 'Trained staff.\nOpened 12 shops' },
  ],
  skills: ['Excel', '排班（早晚班、节假日）', '盘点', '其他：有耐心、会带人。教过 SQL。'],
};

test('a tailored line asks for the figure that it lacks, and claims nothing', () => {
  const jd = '任职要求：\n会带教店员，有耐心\n熟悉盘点\n会 SQL';
  const lines = proposeLines(jd, SHOP);
  // The line the job asks for leads, and the others follow in their own order. Four is the limit
  // for rewritten lines, so "Trained staff." falls out. The asked skill moves to the front, and
  // the entry of remarks stays last.
  expect(lines.map(({ suggested }) => suggested)).toEqual([
    '带教店员（【请填写真实数字】）。',
    '负责门店选址（【请填写真实数字】）',
    '负责各门店（【请填写真实数字】）',
    '- 负责各门店（【请填写真实数字】）',
    '盘点\nExcel\n排班（早晚班、节假日）\n其他：有耐心、会带人。教过 SQL。',
  ]);
  expect(lines[0]?.reason).toContain('岗位提到「会带教店员」');
  expect(wording('Trained staff.', 0)).toBe('Trained staff (【请填写真实数字】).');
});

// Equal originals are used up in order: the second line takes the pending proposal and keeps its
// text, and the third takes the edited one.
test('an accepted text goes into its own line', () => {
  const resume = {
    experience: [{ description: '负责门店选址\n负责各门店\n负责各门店' }],
    skills: [],
  };
  const lines = proposeLines('任职要求：盘点', resume).map((line, at) => ({
    ...line,
    ...(at === 2 && { state: 'EDITED' as const, edited: '负责各门店（3 家）' }),
  }));
  expect(applyLines(resume, lines).experience).toEqual([
    { description: '负责门店选址\n负责各门店\n负责各门店（3 家）' },
  ]);
});

// The shift skill contains a "、" itself. The list is therefore joined and split by line breaks,
// which keeps that entry in one piece.
test('a list of skills keeps each whole when its order changes', () => {
  const accepted = proposeLines('任职要求：熟悉盘点', SHOP).map((line) => ({
    ...line,
    state: line.section === 'skills' ? ('ACCEPTED' as const) : line.state,
  }));
  expect(applyLines(SHOP, accepted).skills).toEqual([
    '盘点',
    'Excel',
    '排班（早晚班、节假日）',
    '其他：有耐心、会带人。教过 SQL。',
  ]);
});

// With nothing to improve, one proposal repeats its original, so that there is a line to accept.
// Applying it must give back an equal résumé.
test.each<ParsedResume>([
  { skills: ['Excel'] },
  { skills: ['其他：性格开朗、踏实肯干。'] },
  { experience: [{ description: '开了 12 家门店' }] },
])('a résumé that lacks nothing can be made final as it is: %j', (resume) => {
  const [line, ...others] = proposeLines('任职要求：会开车', resume);
  expect([line?.suggested, others]).toEqual([line?.original, []]);
  expect(applyLines(resume, line ? [{ ...line, state: 'ACCEPTED' }] : [])).toEqual(resume);
});

test('the prepared wordings are for lines of the samples, and have no other figures', () => {
  const samples = JSON.stringify(SEED_RESUMES.map(({ parsedData }) => parsedData));
  // Whole runs of digits are compared: a wording with "30" is not covered by a sample with "300".
  // Wordings without figures pass with an empty list.
  const figures = samples.match(/\d+/g);
  for (const [line, { wordings }] of SAMPLE_WORDINGS) {
    expect(samples).toContain(line);
    expect(figures).toEqual(expect.arrayContaining(wordings.join().match(/\d+/g) ?? []));
  }
});

test('nobody reaches another person’s job or résumé', async () => {
  client.token = server.steer.signIn('19900005678', 'a'.repeat(64)).token;
  // Another person's entries answer 404, as if they did not exist, and the list is empty instead
  // of refused.
  const routes = [`DELETE ${JOB}`, `DELETE /resumes/${resumeId}`];
  for (const route of routes) expect((await client.send(route)).status).toBe(404);
  expect(await client.ask('GET /job-targets')).toEqual([]);
});
