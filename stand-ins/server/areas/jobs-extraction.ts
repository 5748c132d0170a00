import type { JobType } from '#shared/jobs/job-target';
import type { JobExtraction } from '#shared/jobs/new-job';

const CONTACTS =
  /(?<!\d)1[3-9]\d{9}(?!\d)|[\w.+-]+@[\w-]+(?:\.[\w-]+)+|(?<=微信[号：: ]*)[\w-]{6,}/g;
const POSITION =
  /[^\s，。：:·|、]{0,16}(?:工程师|架构师|设计师|分析师|经理|专员|实习生|顾问|总监)(?:（[^）]{1,16}）)?/;
const COMPANY = /[\u4e00-\u9fff]{2,8}(?:科技|网络|数据|智能|智造|软件|教育|集团|有限公司)/;
const CITY = /北京|上海|深圳|广州|杭州|成都|南京|武汉|苏州|西安/;
const DEADLINE = /截止\D{0,6}(\d{4})\D{1,3}(\d{1,2})\D{1,3}(\d{1,2})/;

const TYPES: readonly [JobType, RegExp][] = [
  ['INTERN', /实习/],
  ['CAMPUS', /校招|应届|\d{2,4} ?届/],
  ['SOCIAL', /社招|\d+\s*年以上/],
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

/** Finds a job in an advertisement by the forms that these have; nothing when it names none. */
export function extractJob(advertisement: string): JobExtraction | undefined {
  const text = advertisement.replace(CONTACTS, '（已隐去）').trim();
  const labelled = (label: string): string | undefined =>
    new RegExp(`^(?:${label})[：:] *(\\S.*)$`, 'm').exec(text)?.[1]?.trim();
  const position = labelled('岗位|职位|岗位名称') ?? POSITION.exec(text)?.[0];
  if (!position) return undefined;
  const date = DEADLINE.exec(text)?.slice(1);
  return {
    company: labelled('公司|公司名称') ?? COMPANY.exec(text)?.[0] ?? null,
    position,
    city: labelled('城市|地点|工作地点') ?? CITY.exec(text)?.[0] ?? null,
    jobType: TYPES.find(([, words]) => words.test(text))?.[0] ?? 'UNKNOWN',
    jdContent: text.slice(0, 5000),
    deadline: date?.map((part) => part.padStart(2, '0')).join('-') ?? null,
    applyUrl: /https?:\/\/[\x21-\x7e]+/.exec(text)?.[0] ?? null,
    redactedCount: advertisement.match(CONTACTS)?.length ?? 0,
  };
}
