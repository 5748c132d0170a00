/*
 * Offers the interview rounds that people can pick, depending on how they are hired and on the
 * category of the position. Each hiring mode has a table of rounds by category and a short list of
 * rounds that suit any category. `roundOptions` picks the mode's table, takes the category's list
 * and puts the common rounds after it. The order in the tables is the order of the options.
 */
import type { PositionCategory } from '#shared/jobs/category';
import type { HiringMode } from './answer-profile';

/**
 * `roundOptions` doesn't apply this limit; code that accepts a round typed by hand has to.
 */
export const CUSTOM_ROUND_MAX_CHARS = 50;

interface RoundPreset {
  /** Tells the rounds of one list apart, and nothing more. */
  readonly key: string;
  /** What is stored and sent as the round. */
  readonly label: string;
  /**
   * Describes what such a round looks at, apart from the label that is stored.
   */
  readonly hint: string;
}

/**
 * A complete record: a category added to `PositionCategory` doesn't compile until both tables have
 * a list for it.
 */
type RoundsByCategory = Readonly<Record<PositionCategory, readonly RoundPreset[]>>;

/**
 * Keeps a preset on one line of the tables; the arguments are key, label and hint, and as all
 * three are strings, the compiler won't notice a swap.
 */
const round = (key: string, label: string, hint: string): RoundPreset => ({ key, label, hint });

const EXPERIENCED_ROUND_PRESETS: RoundsByCategory = {
  tech: [
    round('tech-1', '技术一面', '第一轮技术面试,偏广度和基础(数据结构、编码、常见概念)'),
    round('tech-2', '技术二面', '第二轮技术面试,深挖深度与原理(系统设计、源码、架构决策)'),
    round('tech-cross', '交叉面', '跨团队交叉验证,侧重协作、技术广度和沟通表达'),
    round('tech-proj', '项目面', '围绕简历项目深问,复盘架构决策、踩坑,用 STAR 结构'),
    round('tech-dir', '主管面', '技术主管/部门负责人,考察技术视野、团队协作、职业规划'),
    round('tech-hr', 'HR面', 'HR 面,侧重动机、软技能、薪资期望、职业发展'),
  ],
  product: [
    round('pm-initial', '初面', '产品初面,考察产品思维、用户视角、结构化分析能力'),
    round('pm-case', 'Case 面', 'Case 模拟:给场景做方案设计,考结构化 + 数据 + 用户洞察'),
    round('pm-business', '业务面', '业务方面试,侧重 domain 理解、业务指标、目标拆解'),
    round('pm-proj', '项目面', '深挖简历产品项目:需求定义、指标设计、增长/复盘'),
    round('pm-dir', '主管面', '产品总监/业务 Leader,考察战略思维、全局视野、商业判断'),
    round('pm-hr', 'HR面', 'HR 面,侧重动机、软技能、薪资期望、职业发展'),
  ],
  business: [
    round('biz-initial', '初面', '初面,考察行业认知、基础能力、沟通表达'),
    round('biz-business', '业务面', '业务面,深问过往业绩、客户案例、行业 insight,数字化表达'),
    round('biz-case', 'Case 面', 'Case 模拟:给业务场景做方案设计,侧重执行细节 + 结果思维'),
    round('biz-proj', '项目面', '简历项目深追,用 STAR 法则拆解业绩和负责的事'),
    round('biz-dir', '主管面', '主管/总监面,考察团队管理、战略思维、商业判断'),
    round('biz-hr', 'HR面', 'HR 面,侧重动机、软技能、薪资期望、职业发展'),
  ],
  other: [
    round('oth-initial', '初面', '第一轮面试,基础能力 + 综合素质考察'),
    round('oth-second', '二面', '第二轮面试,深入专业能力和岗位匹配度'),
    round('oth-final', '终面', '终面,通常是部门负责人或高管,侧重战略和文化契合'),
    round('oth-hr', 'HR面', 'HR 面,侧重动机、软技能、薪资期望、职业发展'),
  ],
};

/**
 * Joined to whichever category was chosen, so these keys must differ from those in each
 * experienced list; the `uni-` prefix sees to that.
 */
const EXPERIENCED_COMMON_ROUNDS = [
  round('uni-single', '单轮面试', '只有一轮面试,综合能力 + 岗位匹配度一次性考察'),
  round('uni-boss', '老板面', '创始人/CEO 亲面,侧重使命感、动机、气场、战略契合'),
];

/**
 * Keys repeat between the categories here: `c-oa` is labelled "OA 笔试" for tech and "笔试" for other.
 * A key therefore identifies a round only together with its mode and category.
 */
const CAMPUS_ROUND_PRESETS: RoundsByCategory = {
  tech: [
    round('c-oa', 'OA 笔试', '在线测评 · 行测 + 编程题(LeetCode easy/medium),45-60min'),
    round(
      'c-tech1',
      '技术一面',
      '校招技术一面 · 算法题 + 计算机基础(OS/网络/数据库)+ 简单项目 + 基础八股',
    ),
    round('c-tech2', '技术二面', '校招技术二面 · 深挖项目 + 系统/场景设计 + 高频八股'),
    round(
      'c-boss',
      '主管/BOSS面',
      '部门 leader · 考察学习潜力 + 文化契合 + 职业规划 + 为什么选我司',
    ),
    round('c-group', '群面', '无领导小组讨论 · case 分析,考察 leader/记录/timekeeper/逻辑/协作'),
    round('c-hr', 'HR面', '校招 HR 面 · 动机 + 家庭 + base 城市 + 薪资期望 + 简历深挖'),
  ],
  product: [
    round('c-ai', 'AI 面试', 'AI 对话面 · 基础表达 + 产品思维 + 逻辑能力'),
    round('c-oa', '笔试/OA', '产品笔试 · 行测 + 产品 case + 开放题(45-90min)'),
    round('c-pm1', '业务初面', '校招产品初面 · 产品思维 + 用户视角 + 结构化分析 + 简历项目'),
    round('c-pm-case', 'Case 面', '产品 case 模拟 · 给场景做方案设计,结构化 + 数据 + 用户洞察'),
    round('c-boss', '主管/总监面', '产品总监 · 战略思维 + 商业判断 + 学习潜力'),
    round('c-group', '群面', '无领导小组讨论 · 产品类 case,考察思维 + 沟通'),
    round('c-hr', 'HR面', '校招 HR 面 · 动机 + base + 薪资 + 职业规划'),
  ],
  business: [
    round('c-oa', '笔试/OA', '行测 + 专业测评(营销/运营/销售类)'),
    round('c-group', '群面', '无领导小组讨论 · 常见商业 case,展示 leader/协作/表达'),
    round('c-biz1', '业务面', '校招业务面 · 行业认知 + 基础能力 + 学习潜力 + 简历项目'),
    round('c-boss', '主管/总监面', '主管/总监 · 综合素质 + 岗位匹配度 + 抗压能力'),
    round('c-hr', 'HR面', '校招 HR 面 · 动机 + 家庭 + base + 薪资'),
  ],
  other: [
    round('c-oa', '笔试', '行测 / 专业笔试'),
    round('c-group', '群面', '无领导小组讨论'),
    round('c-one', '一面', '初面 · 基础能力考察'),
    round('c-final', '终面', '终面 · 部门负责人 / 高管'),
    round('c-hr', 'HR面', 'HR 面 · 动机 + base + 薪资'),
  ],
};

/**
 * These share the `c-` prefix with the lists above, so a new key has to be compared with each
 * campus category.
 */
const CAMPUS_COMMON_ROUNDS = [
  round('c-oc', 'OC 面', 'Offer Call · 发 offer 前最终确认面,侧重入职意向 + base 城市 + 薪资'),
  round('c-single', '单轮面试', '只一轮综合面,学习能力 + 岗位匹配度一次性考察'),
];

/**
 * Any mode but `campus` gets the experienced rounds. Campus product, for example, has 7 rounds of
 * its own and 2 common ones, which makes 9 options.
 */
export function roundOptions(mode: HiringMode, category: PositionCategory): RoundPreset[] {
  // The spread builds a new array for each call, so a caller may reorder it without touching the
  // tables; the presets inside are still the shared objects.
  return mode === 'campus'
    ? [...CAMPUS_ROUND_PRESETS[category], ...CAMPUS_COMMON_ROUNDS]
    : [...EXPERIENCED_ROUND_PRESETS[category], ...EXPERIENCED_COMMON_ROUNDS];
}
