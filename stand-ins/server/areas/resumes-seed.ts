/*
 * Holds what is read from one sample person's résumé, in Chinese and in English, and the two
 * stored records that carry these readings for the seed account. Both readings take phone and
 * e-mail from one base object and differ in the name. The name is also the only thing by which a
 * résumé is recognised as the sample's. The records point at the same objects as the constants, so
 * code that changes a record has to work on a copy.
 */
import { fieldsOf } from '#shared/base/is-record';
import type { ParsedResume, Resume } from '#shared/resumes/resume';
import type { Owned } from '../owned';
import { SEED_ACCOUNT } from '../seed';

const ownerId = SEED_ACCOUNT.profile.id;
const basic = { name: '林知夏', phone: '19900001234', email: 'zhixia.lin@example.com' };

/**
 * Also serves as the reading of an upload that holds no text, which gets a clone of it.
 */
export const CHINESE_RESUME: ParsedResume = {
  basic: { ...basic, workYears: '5 年' },
  education: [
    { school: '江南理工大学', major: '软件工程', degree: '本科', period: '2017.09 - 2021.06' },
  ],
  experience: [
    {
      company: '青禾网络',
      title: '高级前端工程师',
      period: '2023.03 - 至今',
      description:
        '2023年起负责商家平台的前端架构，带过 2 位新人。\n把首屏加载从 4 秒降到 2 秒，下单转化率提升 6%。',
    },
    {
      company: '海屿图形',
      title: '前端工程师',
      period: '2021.07 - 2023.02',
      description: '开发数据可视化编辑器，维护 60 多个图表组件。',
    },
  ],
  projects: [
    {
      name: '商家结算台',
      role: '前端负责人',
      period: '2024.06 - 至今',
      techStack: ['React', 'TypeScript', 'Node.js'],
      achievement: '对账耗时从两天缩短到 3 小时，十万行账单可以在线核对',
      description: '用虚拟列表和增量计算核对账单。\n用 Node.js 中间层给支付请求限流、排队和去重。',
    },
  ],
  skills: ['React', 'TypeScript', '性能优化', '工程化', '数据可视化'],
};

/**
 * The name after the spread replaces the Chinese one. workYears is a number here and the text "5
 * 年" above, so readers of a résumé meet both kinds.
 */
const ENGLISH: ParsedResume = {
  basic: { ...basic, name: 'Zhixia Lin', workYears: 5 },
  experience: [
    {
      company: 'Qinghe Network',
      title: 'Senior Front-end Engineer',
      period: '2023.03 - now',
      description: 'Led the front end of the merchant platform; cut first paint from 4 s to 2 s.',
    },
  ],
  skills: ['React', 'TypeScript', 'Web performance'],
};

/** Whether a résumé is the sample person's, be it a seeded one or a version made for a job. */
export function isSample(parsedData: unknown): boolean {
  // A résumé without a name matches neither sample, since both have one.
  const { name } = fieldsOf(fieldsOf(parsedData).basic);
  return [CHINESE_RESUME, ENGLISH].some((sample) => sample.basic?.name === name);
}

/** What an interview can be started with. */
export const SEED_RESUMES: Owned<Resume>[] = [
  {
    id: '5b0e6d8a-3f42-4c1e-9a57-d2c8f6b1e073',
    ownerId,
    fileName: '林知夏-前端开发-2026.pdf',
    parseStatus: 'COMPLETED',
    parsedData: CHINESE_RESUME,
    createdAt: '2026-03-09T13:20:07.512Z',
  },
  {
    id: 'c9f1a2b7-60d4-4e8b-b3c5-184e7ad95f26',
    ownerId,
    fileName: '林知夏-英文简历.pdf',
    parseStatus: 'COMPLETED',
    parsedData: ENGLISH,
    createdAt: '2026-02-27T12:14:55.090Z',
  },
];
