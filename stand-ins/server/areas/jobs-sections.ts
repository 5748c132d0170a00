import { sentencesIn } from '../texts/sentences';

/** The lines of an advertisement by what they are about. What it offers in return is left out. */
export interface JobSections {
  /** What stands before the first heading. */
  opening: string[];
  requirements: string[];
  duties: string[];
}

type Section = keyof JobSections | 'offer';

/** Their letters alone, since headings are decorated in many ways. */
const HEADINGS: readonly [Section, RegExp][] = [
  ['requirements', /^(.{0,2}(要求|条件|资格)+|加分项)$/],
  // "我们期待的你", "你需要具备", "期待这样的你"
  [
    'requirements',
    /^(?=.*(希望|期待|需要|找|看重|具备))(我们|希望|期待|还?需要|在找|寻找|看重|具备|这样|[你您的是有人])+$/,
  ],
  ['requirements', /^((\w+ )?(requirements|qualifications)|nice to have|what were looking for)$/i],
  ['requirements', /^(about you|who you are|what you(ll| will)? bring)$/i],
  // "你将会", "你要做的事"
  ['duties', /^(.{0,2}(职责|内容|描述)|[你您][将会要的]+(负责|工作|做的?(事情?|什么)?)?)$/],
  ['duties', /^((\w+ )?(responsibilities|duties|description)|what you(ll| will) do)$/i],
  ['offer', /^.{0,2}(福利|待遇|薪资|薪酬|工资|范围|时间|地点|地址|方式|电话|名称|人数|联系人)+$/],
  ['offer', /^(.{0,2}(岗位|职位|公司|介绍|简介|信息)|我们提供|你将获得|关于我们)$/],
  ['offer', /^(benefits|what we offer|about us|salary|location)$/i],
];

/** "一、岗位职责", "（二）本科"; and "2、3年以上" or "1.3年以上", which the reader of lists takes for a figure. */
const NUMBER = /^([（(]?[一二三四五六七八九十]{1,2}[）)、]|\d{1,2}、|\d\.(?=\d+年))\s*/;

/** Recruiting sites write these below every job, and their own name into one. A duty has a number. */
const END_OF_JOB = /^ *(?:竞争力分析|(?:\p{L}+ |[a-z]+)?安全提示) *$/imu;

/** A whole page has four such lines at most, tabs included. */
const PARTS_MAX = 9;

/** Tabs above a job have such names, too, and so may duties: it ends only below what it asks for. */
export function jobSections(advertisement: string): JobSections {
  const parts = advertisement.split(END_OF_JOB, PARTS_MAX);
  const readings = parts.map((_, at) => readSections(parts.slice(0, at + 1)));
  const named = (name: keyof JobSections) => readings.find((one) => one[name].length > 0);
  return named('requirements') ?? named('duties') ?? named('opening') ?? readSections([]);
}

function readSections(texts: string[]): JobSections {
  const sections: JobSections = { opening: [], requirements: [], duties: [] };
  let current: Section = 'opening';
  for (const sentence of sentencesIn(texts)) {
    const line = sentence.replace(NUMBER, '');
    const [, heading = '', text = ''] = /^([^：:】]*)[：:】]*(.*)$/.exec(line) ?? [];
    const letters = heading.replace(/[^\p{L} ]/gu, '').trim();
    const named = HEADINGS.find(([, names]) => names.test(letters))?.[0];
    // "地点：北京" is one fact, after which the list goes on.
    if (named === 'offer' && text) continue;
    current = named ?? current;
    const content = named || /[：:]$/.test(line) ? text.trim() : line;
    if (content && current !== 'offer') sections[current].push(content);
  }
  return sections;
}
