/*
 * Maps the exact text of a résumé line to better wordings of it and to the reason why they read
 * better. A lookup succeeds only where the line agrees with its key in every character, full stop
 * and spaces included, so a sample résumé line and its key have to change together. Where a
 * wording needs a figure that its line doesn't give, the shared placeholder stands in the gap.
 */
import { TAILOR_NUMBER_PLACEHOLDER } from '#shared/jobs/tailor';

interface SampleWordings {
  /** The first is proposed, and the others take turns when another one is asked for. */
  wordings: string[];
  /**
   * Kept once for a line and not for each wording, so it stays the same whichever wording takes
   * its turn.
   */
  reason: string;
}

/** The lines of the sample résumés as a good model would put them. They claim nothing else. */
export const SAMPLE_WORDINGS: ReadonlyMap<string, SampleWordings> = new Map([
  [
    '2023年起负责商家平台的前端架构，带过 2 位新人。',
    {
      wordings: [
        '负责商家平台的前端架构（2023 年至今），同时带教 2 位新人。',
        '2023 年起承担商家平台的前端架构，并带教 2 位新人。',
        '带教 2 位新人，并从 2023 年起负责商家平台的前端架构。',
      ],
      reason: '把职责放在最前面，做了多久、带了几个人一眼就能看到',
    },
  ],
  [
    '把首屏加载从 4 秒降到 2 秒，下单转化率提升 6%。',
    {
      wordings: [
        '优化首屏性能，加载时间从 4 秒降到 2 秒，下单转化率提升 6%。',
        '首屏加载时间缩短一半，从 4 秒降到 2 秒，下单转化率提升 6%。',
        '下单转化率提升 6%：通过性能优化，首屏加载从 4 秒降到 2 秒。',
      ],
      reason: '先说做了什么，再说结果，筛简历的人能找到「性能」这个词',
    },
  ],
  [
    '开发数据可视化编辑器，维护 60 多个图表组件。',
    {
      wordings: [
        `开发数据可视化编辑器，维护 60 多个图表组件，供 ${TAILOR_NUMBER_PLACEHOLDER} 个项目使用。`,
        `维护 60 多个图表组件，开发的数据可视化编辑器有 ${TAILOR_NUMBER_PLACEHOLDER} 位用户。`,
        `开发数据可视化编辑器（${TAILOR_NUMBER_PLACEHOLDER} 位用户），维护 60 多个图表组件。`,
      ],
      reason: '有多少人在用，最能说明分量，例如「12 个项目」「300 位用户」',
    },
  ],
  [
    '对账耗时从两天缩短到 3 小时，十万行账单可以在线核对',
    {
      wordings: [
        '对账耗时从两天缩短到 3 小时：用虚拟列表和增量计算，十万行账单可以在线核对',
        '用虚拟列表和增量计算核对十万行账单，对账耗时从两天缩短到 3 小时',
        '十万行账单可以在线核对，对账耗时从两天缩短到 3 小时',
      ],
      reason: '结果后面带上做法，面试官会顺着问你最熟的部分',
    },
  ],
  [
    'Led the front end of the merchant platform; cut first paint from 4 s to 2 s.',
    {
      wordings: [
        'Led the front end of the merchant platform and halved its first paint, from 4 s to 2 s.',
        'Cut the first paint of the merchant platform from 4 s to 2 s while leading its front end.',
        'First paint of the merchant platform down from 4 s to 2 s, as lead of its front end.',
      ],
      reason: '职责和结果连成一句，读起来更有力',
    },
  ],
]);
