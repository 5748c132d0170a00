import { JOB_TEXT_MAX, type JobType } from '#shared/jobs/job-target';
import type { JobExtraction } from '#shared/jobs/new-job';
import { bullets } from '#shared/resumes/outline';
import { jobSections } from './jobs-sections';

const CONTACTS =
  /(?<!\d)1[3-9]\d{9}(?!\d)|[\w.+-]+@[\w-]+(?:\.[\w-]+)+|(?<=微信[号：: ]*)[\w-]{6,}/g;
const CITY =
  /北京|上海|深圳|广州|杭州|成都|南京|武汉|苏州|西安|重庆|天津|长沙|郑州|青岛|宁波|合肥|厦门/;
/** "市滨江区江南大道588号" behind "杭州", or "朝阳区建国路88号" behind "北京" */
const STREET = /(?:(?<=..)(?<![超城])市(?!场)|(?<=^..).{2,3}(?<![小治])区)[^、/]*[\d路街].*/;
const DEADLINE = /截止\D{0,6}(\d{4})\D{1,3}(\d{1,2})\D{1,3}(\d{1,2})/;

/** "上海·长宁区·中山公园" says where the office is. */
const OFFICE = /(?<!\p{L})\p{L}{2,3} ?· ?\p{L}{1,9}[区县市] ?· ?\p{L}{1,8}(?!\p{L})/gu;

/** Stands between who hires and for what: "仁和医院招聘护士". A "招聘专员" is somebody who is wanted. */
const HIRING =
  /（?(?:诚聘|急聘|急招|hiring|(?:校园|社会|公开)?招聘(?!会|专员|经理|主管)|招(?=\D{2,10}\d+[人名]))）?[-—]*/i;
const BETWEEN_NAMES = /[，。；：:！!|｜·•【】\t]| - |- /;
/** A salary, a number of people or a year, with all that follows. "3D" and "B2" belong to a name. */
const FIGURES = /[（(-]?招?(?:若干|(?<![a-z])\d(?!D)).*/i;
const COMPANY =
  /^..+(?:公司|集团|科技|网络|数据|智能|软件|教育|传媒|医疗|物流|电商|银行|[大中小]学|[院校园店馆厂所])$/;
/** A registered name, but no sentence that ends with one, and no agency, which hires for others. */
const REGISTERED =
  /^(?!服务|客户|.*(?:[我是过由于签与驻]|人力|人才|劳务|猎头))[\p{L}（）()]{2,30}(?<!的)有限公司$/u;
const NO_POSITION =
  /[我您是？]|looking for|已隐去|^(?:实习|内推)$|(?:公告|启事|简章|信息|[招市区])$/;

/**
 * Without headings, an advertisement has several of these words, and an ordinary message hardly two. Who
 * says "我负责" or "谁负责" wants nobody.
 */
const SIGNS =
  /要求|学历|经验|优先|薪|工资|本科|\d-\d+k|experience|looking for|(?<!\p{Script=Han})负责(?!人)/giu;

/**
 * Interns are wanted where the job's name says so. The rest of a text also names those whom somebody will
 * lead, and asks graduates for "实习经历" and "3年以上服务期".
 */
const TYPES: readonly [JobType, RegExp][] = [
  // Who names a class may also praise its mentors, with "10年以上经验".
  ['CAMPUS', /20\d\d ?届/],
  [
    'SOCIAL',
    /社招|(?<!服务期?|\d)[\d一二三四五六七八九十]+\s*年以上(?!服务)|\d-\d+\s*年\S{0,12}经验/,
  ],
  ['CAMPUS', /校招(?!生)|应届|\d{2,4} ?届/],
];

/** What stands on every picture of a job: nobody here can read one. */
export const PICTURED_JOB = `前端工程师（云端控制台）
远山科技 · 杭州 · 社招
岗位职责：
1. 负责云端控制台的前端架构，持续改进加载速度和稳定性；
2. 建设组件库和脚手架，推动各业务线接入。
任职要求：
1. 3 年以上前端经验，熟练使用 React 和 TypeScript；
2. 有微前端落地经验优先。
简历请发 hr@yuanshan.example，或在 https://jobs.yuanshan.example/fe-2048 投递`;

/** Finds a job in an advertisement; nothing in any other text. What it doesn't name stays empty. */
export function extractJob(advertisement: string): JobExtraction | undefined {
  const text = advertisement.replace(CONTACTS, '（已隐去）').trim();
  const lines = bullets(text);
  const labelled = (labels: string): string | undefined => {
    const label = new RegExp(`^【?(?:${labels})(?:】[：:]?|[：:]) *(?=\\S)`, 'i');
    return lines.find((line) => label.test(line))?.replace(label, '');
  };
  const position = labelled('(?:招聘)?(?:岗位|职位)(?:名称)?|position|job title');
  const { opening, requirements, duties } = jobSections(text);
  const isHeaded = requirements.length + duties.length > 0;
  const signs = new Set(text.toLowerCase().match(SIGNS));
  if (!position && !isHeaded && !HIRING.test(text) && signs.size < 2) return undefined;

  const company = labelled('(?:公司|单位|用人单位|学校|医院)(?:名称)?|company');
  const city = labelled('城市|地点|工作地点|location') ?? CITY.exec(text)?.[0];
  const date = DEADLINE.exec(text)?.slice(1);
  // A line with a comma is a sentence, and names nothing unless it says who is wanted.
  const titles = opening
    .slice(0, 4)
    .map((line) => line.replace(OFFICE, ''))
    .filter((line) => HIRING.test(line) || !line.includes('，'));
  const title = (position ? namesIn(position)[0] : positionIn(titles)) ?? '';
  const typed = TYPES.find(([, words]) => words.test(text))?.[0] ?? 'UNKNOWN';
  return {
    company: (company ? namesIn(company)[0] : (companyIn(titles) ?? signedIn(lines))) ?? null,
    position: title,
    city: city?.split('，')[0]?.replace(STREET, '').slice(0, JOB_TEXT_MAX.city) ?? null,
    jobType: title.includes('实习') ? 'INTERN' : typed,
    jdContent: text.slice(0, 5000),
    deadline: date?.map((part) => part.padStart(2, '0')).join('-') ?? null,
    applyUrl: /https?:\/\/[\x21-\x7e]+/.exec(text)?.[0] ?? null,
    redactedCount: advertisement.match(CONTACTS)?.length ?? 0,
  };
}

function namesIn(line: string): string[] {
  return line
    .split(BETWEEN_NAMES)
    .map((name) => name.replace(FIGURES, '').trim().slice(0, JOB_TEXT_MAX.position));
}

function companyIn(titles: string[]): string | undefined {
  return titles
    .flatMap((line) => line.split(HIRING))
    .flatMap(namesIn)
    .flatMap((name) => name.split(/\s/))
    .find((name) => COMPANY.test(name));
}

/** Below everything else, it stands alone or ends a line. Of several, nobody knows which one hires. */
function signedIn(lines: string[]): string | undefined {
  const ends = lines.map((line) => line.split(/[\s—]|（已隐去）/).at(-1) ?? '');
  const [name, ...others] = new Set(ends.filter((end) => REGISTERED.test(end)));
  return others.length > 0 ? undefined : name;
}

/** What stands behind the word that says that people are wanted, or alone. */
function positionIn(titles: string[]): string | undefined {
  return titles
    .flatMap((line) => namesIn(line.split(HIRING).findLast(Boolean) ?? ''))
    .filter((name) => name.replace(CITY, '').length > 1)
    .find((name) => !NO_POSITION.test(name) && !COMPANY.test(name));
}
