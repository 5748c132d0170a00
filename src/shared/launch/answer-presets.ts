/** How answers can be asked to sound. Only the keys leave the pages. */

export interface AnswerTonePreset {
  /**
   * Has to be unique across the depth lists, as a depth is passed on as a bare key. Outside the
   * campus list it must not begin with "student-", or hiringModeOfDepth would take it for campus.
   */
  readonly key: string;
  readonly label: string;
  readonly desc: string;
}

/**
 * The years are text to show, not a range to calculate with: some are open, such as "15 年+", and
 * the campus ones hold words.
 */
export interface AnswerDepthPreset extends AnswerTonePreset {
  /** The experience that the level stands for. */
  readonly yearsLabel: string;
}

/**
 * Offered to experienced candidates in technical jobs, from the least experience to the most.
 */
export const TECH_DEPTH_PRESETS: readonly AnswerDepthPreset[] = [
  {
    key: 'junior',
    label: '初级开发',
    desc: '基础扎实，聚焦概念理解和常见用法',
    yearsLabel: '1-2 年',
  },
  {
    key: 'mid',
    label: '中级开发',
    desc: '有实践经验，能结合项目说明原理和踩坑',
    yearsLabel: '3-5 年',
  },
  {
    key: 'senior',
    label: '高级开发',
    desc: '深入底层原理，独立负责核心模块，有技术选型经验',
    yearsLabel: '5-8 年',
  },
  {
    key: 'architect',
    label: '架构师',
    desc: '系统架构设计，高可用/高并发方案，跨团队技术决策',
    yearsLabel: '8-12 年',
  },
  {
    key: 'principal',
    label: '首席架构师',
    desc: '大规模分布式架构，技术战略规划，百万级系统实战',
    yearsLabel: '12-15 年',
  },
  {
    key: 'expert',
    label: '技术专家',
    desc: '源码级深度，行业级影响力，技术标准和方法论输出',
    yearsLabel: '15 年+',
  },
  {
    key: 'fellow',
    label: '技术Fellow',
    desc: '行业顶尖视野，引领技术方向，跨领域融合创新',
    yearsLabel: '20 年+',
  },
];

/**
 * Offered to the other experienced candidates. The prefix keeps "biz-senior" apart from the
 * technical "senior", whose years differ: 5-10 here, 5-8 there.
 */
export const BUSINESS_DEPTH_PRESETS: readonly AnswerDepthPreset[] = [
  {
    key: 'biz-junior',
    label: '初级',
    desc: '清晰表达，基本功扎实，展示学习能力',
    yearsLabel: '1-3 年',
  },
  {
    key: 'biz-mid',
    label: '中级',
    desc: '有项目经验，善于用 STAR 法则结构化回答',
    yearsLabel: '3-5 年',
  },
  {
    key: 'biz-senior',
    label: '资深',
    desc: '丰富经验，有独到见解，善于用数据和案例说服人',
    yearsLabel: '5-10 年',
  },
  {
    key: 'biz-director',
    label: '总监级',
    desc: '战略思维，行业洞察，团队管理和商业判断力',
    yearsLabel: '10 年+',
  },
];

/** Wherever a key is read, "student-" at its beginning marks a campus candidate. */
export const CAMPUS_DEPTH_PRESETS: readonly AnswerDepthPreset[] = [
  {
    key: 'student-intern',
    label: '实习生',
    desc: '在校生找实习 · 学习能力 + 基础知识 + 项目/课程/竞赛',
    yearsLabel: '在校·0 经验',
  },
  {
    key: 'student-fresh',
    label: '应届生',
    desc: '应届毕业生找正式 · 实习经历 + 毕业项目 + 成长潜力',
    yearsLabel: '应届·0-1 段实习',
  },
];

/**
 * One list for all candidates: depthPresets switches only the depths.
 */
export const ANSWER_TONE_PRESETS: readonly AnswerTonePreset[] = [
  { key: 'conversational', label: '自然口语', desc: '像跟同事聊天，轻松自然' },
  { key: 'professional', label: '专业稳重', desc: '条理清晰，用词精准，沉稳自信' },
  { key: 'academic', label: '学术严谨', desc: '理论功底深厚，引用原理和论文' },
];

/**
 * The literal types don't tie these keys to the lists, so renaming a preset means changing them
 * here too. This depth is in the technical list.
 */
export const DEFAULT_ANSWER_PROFILE = { depth: 'senior', tone: 'professional' } as const;
/**
 * Names a depth from the business list and no tone.
 */
export const DEFAULT_BUSINESS_PROFILE = { depth: 'biz-mid' } as const;
