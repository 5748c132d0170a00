import {
  type ExpandConceptRequest,
  type ExpansionAction,
  isExpansionAction,
} from '#shared/questions/events';

const MAX_ANSWER_CONTEXT_CHARS = 300;

interface Template {
  /** The concept stands between these two. */
  readonly opening: readonly [before: string, after: string];
  readonly requirements: readonly string[];
}

const EXPERIENCED: Record<ExpansionAction, Template> = {
  'deep-dive': {
    opening: ['请以资深技术专家的视角，深入讲解「', '」。要求：'],
    requirements: [
      '以面试者第一人称回答，像一位有 10 年经验的工程师',
      '先用 1-2 句话给出精确定义',
      '再讲**底层实现原理**（内存模型、线程、编译、数据结构）',
      '指出常见误区和坑：多数人错在哪里，生产环境里真正会出什么问题',
      '结合项目经验举一个真实例子：当时的情况和解决办法',
      '使用 Markdown，核心概念**加粗**，代码放在代码块里',
      '400-600 字，宁可深入不要浅尝辄止',
    ],
  },
  example: {
    opening: ['请以资深开发者的实战经验，给出「', '」的具体代码示例和实际场景。要求：'],
    requirements: [
      '以面试者第一人称回答',
      '给出生产级代码，不要 demo 或 hello world',
      '包含关键的边界处理、错误处理和性能考虑',
      '结合简历中的一个项目',
      '代码块标注语言',
      '代码之后说明关键的设计决策',
      '300 字 + 代码',
    ],
  },
  project: {
    opening: ['请以你的真实工作经历，详细说明「', '」在实际项目中的深度应用。要求：'],
    requirements: [
      '以面试者第一人称回答，像讲一段亲身经历的故事',
      '交代具体的项目背景：规模、用户量、技术栈',
      '讲一个具体的问题，不要泛泛而谈',
      '说明技术方案和决策过程：权衡过哪些方案，为什么选这一个',
      '给出量化结果（提升的百分比、降低的故障率、处理的数据量）',
      '最后反思：今天再做会改进什么',
      '400-500 字',
    ],
  },
  'follow-up': {
    opening: [
      '面试官很可能会针对「',
      '」进行深入追问，请准备一个**比上一个回答更深一层**的回答。要求：',
    ],
    requirements: [
      '以面试者第一人称回答',
      '深入到源码和实现层面，不要只停留在概念',
      '分析性能瓶颈和优化手段（时间与空间复杂度、IO）',
      '说明不同实现之间的取舍（一致性与可用性、性能与可维护性）',
      '讲一次真实的线上事故：出了什么问题，如何定位，如何修复',
      '使用 Markdown',
      '400-600 字',
    ],
  },
  compare: {
    opening: ['请以资深架构师的视角，将「', '」与主要替代方案进行**深度对比分析**。要求：'],
    requirements: [
      '以面试者第一人称回答',
      '选取 3-4 个关键维度（适用场景、性能、学习曲线、生态成熟度、运维成本）',
      '用表格列出核心差异',
      '表格之后讲自己的选型经验：在什么场景选了什么，为什么',
      '结合真实项目中的选型决策及其结果',
      '400-500 字',
    ],
  },
};

const STUDENT: Record<ExpansionAction, Template> = {
  'deep-dive': {
    opening: ['请以在校生/应届生的视角,深入讲解「', '」。要求:'],
    requirements: [
      '以在校生/应届生第一人称回答,**不要声称有多年经验或踩过生产环境的坑**',
      '先用 1-2 句话给出精确定义(可以引用课程、教材或官方文档)',
      '讲清核心原理,来源可以是课程、书籍、博客、源码或课程项目',
      '坦诚说明自己理解的边界',
      '例子取自学校项目、课程作业、竞赛或已结束的短期实习,不要编造工作项目',
      '使用 Markdown,核心概念**加粗**,代码放在代码块里',
      '300-500 字,展示学习能力 + 基础扎实,而非装资深',
    ],
  },
  example: {
    opening: ['请以在校生/应届生的视角,给出「', '」的具体代码示例。要求:'],
    requirements: [
      '以学生第一人称回答,不要扮演资深开发者',
      '代码从课程作业、竞赛、学校项目或已结束的实习中提炼,并如实说明来源',
      '做好基本的边界处理即可,不追求生产级的健壮性',
      '代码块标注语言',
      '代码之后说明关键的设计思路',
      '250-400 字 + 代码',
    ],
  },
  project: {
    opening: [
      '请以在校生/应届生的视角,详细说明「',
      '」在你做过的**学校项目/课程/竞赛/实习**中的应用。要求:',
    ],
    requirements: [
      '以第一人称回答,不要编造工作项目或上万的用户量',
      '交代具体背景:哪门课程、哪个竞赛或哪家实习公司,数据量小而真实',
      '讲具体的技术问题,既不空泛也不夸大',
      '说明思考过程和方案:权衡过什么,查阅了什么,如何选择',
      '给出真实的结果(是否跑通、答辩情况、导师的反馈),不要虚报数字',
      '最后反思,说说学到了什么',
      '300-450 字',
    ],
  },
  'follow-up': {
    opening: [
      '面试官可能针对「',
      '」进行追问,请准备一个**比上一个回答更深一层**的学生视角回答。要求:',
    ],
    requirements: [
      '以学生第一人称回答',
      '再深入一层,但不要扮演架构师',
      '讲原理:时间与空间复杂度、数据结构的选择、基本的取舍',
      '没有在实践中遇到过的取舍,如实说明',
      '可以联系学校项目或课程实验中的相关问题,不要编造线上事故',
      '使用 Markdown',
      '300-500 字',
    ],
  },
  compare: {
    opening: ['请以在校生/应届生的视角,对比「', '」与主要替代方案。要求:'],
    requirements: [
      '以学生第一人称回答,不要扮演资深架构师',
      '选取 2-3 个关键维度(基本原理的差异、适用场景、学习难度)',
      '可以用表格列出核心差异,并注明来自课程、书籍、博客或官方文档',
      '表格之后讲真实的学习或使用经历',
      '没有真正用过的方案,如实说明',
      '300-450 字',
    ],
  },
};

/** What the model is asked for a phrase of a plain answer. A student must not sound like a veteran. */
export function expansionPrompt(request: ExpandConceptRequest): string {
  const { actionType, conceptText, questionContext, answerContext, answerDepth } = request;
  const templates = answerDepth?.startsWith('student-') ? STUDENT : EXPERIENCED;
  const { opening, requirements } =
    templates[isExpansionAction(actionType) ? actionType : 'deep-dive'];
  const task = [opening.join(conceptText), ...requirements.map((line) => `- ${line}`)].join('\n');
  const context = [
    questionContext && `当前面试问题：${questionContext}`,
    answerContext && `已有回答摘要：${answerContext.slice(0, MAX_ANSWER_CONTEXT_CHARS)}`,
  ].filter(Boolean);
  return context.length > 0 ? `${context.join('\n')}\n\n${task}` : task;
}
