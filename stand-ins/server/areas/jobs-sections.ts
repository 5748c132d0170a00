import { bullets } from '#shared/resumes/outline';

/** The lines of an advertisement by what they are about. What it offers in return is left out. */
export interface JobSections {
  /** What stands before the first heading. */
  opening: string[];
  requirements: string[];
  duties: string[];
}

type Section = keyof JobSections | 'offer';

/** Their letters alone, since headings are numbered and decorated in many ways. */
const HEADINGS: readonly [Section, RegExp][] = [
  ['requirements', /^(任职|岗位|职位|招聘|应聘|申请|基本)?(要求|条件|资格)+$/],
  ['requirements', /^(我们希望你?|我们期待你?|加分项)$/],
  [
    'requirements',
    /^(job |key |preferred |minimum )?(requirements|qualifications)$|^nice to have$|^what were looking for$/i,
  ],
  ['duties', /^(岗位|职位|工作|主要)?(职责|内容|描述)$|^你将负责$/],
  ['duties', /^(job |key )?(responsibilities|duties|description)$|^what you(ll| will) do$/i],
  ['offer', /^(公司|员工)?(福利|待遇|薪资|薪酬|工资|简介|介绍|范围)+$/],
  ['offer', /^(我们提供|你将获得|关于我们|工商信息)$/],
  ['offer', /^(工作|上班|报名|联系)?(时间|地点|地址|方式|电话|人)$/],
  ['offer', /^(招聘)?(岗位|职位|人数|公司)(名称)?$/],
  ['offer', /^(benefits|what we offer|about us|salary|location)$/i],
];

/** "一、岗位职责", "（二）本科"; and "2、3年以上", which the reader of lists takes for a figure. */
const NUMBER = /^([（(]?[一二三四五六七八九十]{1,2}[）)、]|\d{1,2}、)\s*/;

export function jobSections(advertisement: string): JobSections {
  const sections: JobSections = { opening: [], requirements: [], duties: [] };
  let current: Section = 'opening';
  for (const bullet of bullets(advertisement.replace(/[；;。]/g, '\n'))) {
    const line = bullet.replace(NUMBER, '');
    const [, heading = '', text = ''] = /^【?([^：:】]*)[：:】]*(.*)$/.exec(line) ?? [];
    const letters = heading.replace(/[^\p{L} ]/gu, '').trim();
    const named = HEADINGS.find(([, names]) => names.test(letters))?.[0];
    // "地点：北京" is one fact, after which the list goes on.
    if (named === 'offer' && text) continue;
    current = named ?? current;
    const isHeading = named || /[：:]$/.test(line);
    const content = isHeading ? text.trim() : line;
    if (content && current !== 'offer') sections[current].push(content);
  }
  return sections;
}
