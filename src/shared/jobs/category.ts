/** What kind of position a job title names: its interviews go differently. */
export type PositionCategory = 'tech' | 'product' | 'business' | 'other';

const TECH_TITLE_KEYWORDS = [
  '前端',
  '后端',
  '全栈',
  '开发',
  '工程师',
  'iOS',
  'Android',
  'Java',
  'Python',
  'Go',
  'Rust',
  'C++',
  'PHP',
  'Ruby',
  'Node',
  'React',
  'Vue',
  'Angular',
  '架构',
  '运维',
  'DevOps',
  'SRE',
  '测试',
  'QA',
  '数据',
  '算法',
  'AI',
  'ML',
  'DBA',
  '安全',
  '嵌入式',
  '云计算',
  '大数据',
  'frontend',
  'backend',
  'engineer',
  'developer',
  'programmer',
  '程序员',
  '编程',
  '软件',
  '技术',
  '智能体',
  '机器学习',
  '大模型',
  'LLM',
  'LLMOps',
  'MLOps',
  'RAG',
  'machine learning',
  'agent engineer',
  'agent developer',
];

const PRODUCT_TITLE_KEYWORDS = [
  '产品经理',
  'PM',
  '产品专员',
  '产品助理',
  '产品实习',
  '产品运营',
  '数据产品',
  'C 端产品',
  'B 端产品',
  'AI 产品',
  '产品总监',
  'product manager',
  'product',
];

const BUSINESS_TITLE_KEYWORDS = [
  '运营',
  '市场',
  '销售',
  'BD',
  '商务',
  '客户成功',
  '客户经理',
  '品牌',
  '新媒体',
  '用户增长',
  '内容',
  '编辑',
  '策划',
  '推广',
  '渠道',
  'KA',
  'operation',
  'marketing',
  'sales',
];

/** Titles that say outright that somebody builds or studies technology. */
const TECH_ROLE_PATTERNS = [
  /(算法|数据|安全|软件|硬件|运维|测试|开发|研发|平台|机器学习|深度学习)(研发|开发)?(工程师|研究员|架构师|专家)/,
  /\b(software|data|security|platform|machine learning|product development)\s+engineer\b/,
];

/** Professions with interviews of their own, which the broad words below would claim. */
const OTHER_ROLE_PATTERNS = [
  /人力|人事|财务|会计|法务|律师|设计师|教师|旅行代理|保险代理|房地产/,
  /\b(human resources|hr manager|designer|accountant|lawyer|teacher|real estate|travel agent|insurance agent)\b/,
];

type Rule = readonly [PositionCategory, readonly RegExp[]];

const PRODUCT_WORDS: Rule = ['product', keywordPatterns(PRODUCT_TITLE_KEYWORDS)];
const BUSINESS_WORDS: Rule = ['business', keywordPatterns(BUSINESS_TITLE_KEYWORDS)];
const TECH_WORDS: Rule = ['tech', keywordPatterns(TECH_TITLE_KEYWORDS)];

/** The first rule that matches decides: the more a pattern says, the earlier it comes. */
const TITLE_RULES: readonly Rule[] = [
  ['tech', TECH_ROLE_PATTERNS],
  PRODUCT_WORDS,
  BUSINESS_WORDS,
  ['other', OTHER_ROLE_PATTERNS],
  TECH_WORDS,
];

/** The category that a lower-case title names; nothing when it names none. */
export function jobTitleCategory(title: string): PositionCategory | null {
  const rule = TITLE_RULES.find(([, patterns]) => patterns.some((pattern) => pattern.test(title)));
  return rule?.[0] ?? null;
}

/** They stand in the descriptions of any trade: "保障患者安全", "熟练使用办公软件". */
const EVERYDAY_WORDS = ['安全', '软件', '技术', '数据'];

/**
 * The category of which a lower-case description names most different words. One alone says little there,
 * as "内容" does in "工作内容".
 */
export function descriptionCategory(description: string): PositionCategory {
  let found: PositionCategory = 'other';
  let most = 1;
  for (const [category, patterns] of [PRODUCT_WORDS, BUSINESS_WORDS, TECH_WORDS]) {
    const named = patterns.flatMap((pattern) => description.match(new RegExp(pattern, 'g')) ?? []);
    const { size } = new Set(named.filter((word) => !EVERYDAY_WORDS.includes(word)));
    if (size > most) [found, most] = [category, size];
  }
  return found;
}

/**
 * Patterns that find any of the keywords in lower-case text: Chinese ones anywhere, since nothing
 * parts Chinese words, all others only as words of their own.
 */
export function keywordPatterns(keywords: readonly string[]): RegExp[] {
  const literals = keywords.map((keyword) => ({
    chinese: /[\u4e00-\u9fff]/.test(keyword),
    source: keyword.toLowerCase().replace(/[.*+?^${}()|[\]\\]/g, '\\$&'),
  }));
  const anyOf = (chinese: boolean): string =>
    literals.flatMap((literal) => (literal.chinese === chinese ? literal.source : [])).join('|');
  const [anywhere, asWord] = [anyOf(true), anyOf(false)];
  return [
    ...(anywhere ? [new RegExp(anywhere)] : []),
    ...(asWord ? [new RegExp(`(?<![a-z0-9])(?:${asWord})(?![a-z0-9])`)] : []),
  ];
}
