/*
 * Holds the wording of the questions and decides which main questions a practice has, in what
 * order. The names tie it together: an outline is a list of names, each name leads to its text,
 * and its beginning gives the kind of the turn. The names in capitals and clarify are follow-ups;
 * they appear in no outline and are chosen by what an answer lacks.
 */
import type { PracticeSessionRequest, PracticeType } from '#shared/practice/records';

/** All that the interviewer can ask. A speech synthesiser has read each into `speech/<name>.ogg`. */
export const QUESTIONS = {
  intro: '请先用一分钟介绍一下自己，重点讲和这个岗位最相关的经历。',
  'project-key-step': '挑一个你最有把握的项目。当时最关键的一步是什么，为什么先做它？',
  'project-trouble': '这个项目里最难解决的问题是什么？你是怎么找到原因的？',
  'project-result': '做完以后，业务上有什么变化？',
  'project-again': '如果现在重做一遍，你会改哪个决定？',
  'skill-slow': '线上有个功能突然变慢了，你会按什么顺序排查？',
  'skill-design': '如果访问量涨到十倍，现在的设计哪里最先撑不住？',
  'skill-priority': '同时来了三件都很急的事，你怎么排先后？',
  'skill-learning': '最近半年你新学了什么？用在了哪里？',
  'behavior-conflict': '讲一次你和同事意见不一致的经历。最后是怎么推进的？',
  'behavior-mistake': '讲一次你没做好的事。后来你改了什么？',
  'behavior-deadline': '时间明显不够的时候，你是怎么交付的？举个例子。',
  'behavior-lead': '有没有一件事，是没人要求、你自己发起的？',
  'hr-leaving': '你为什么想换工作？',
  'hr-choice': '选下一份工作时，你最看重什么？',
  'hr-plan': '三年以后，你希望自己在做什么？',
  scenario: '对照这份岗位描述，入职第一个月你打算先做什么？',
  METHOD: '能再具体一点吗？你是分几步做的？',
  DATA: '效果有多大？能给一个数字吗？',
  OWNERSHIP: '这里面哪些是你自己做的？',
  TRADEOFF: '当时还考虑过别的方案吗？为什么没选？',
  VALIDATION: '你是怎么确认它真的有效的？',
  clarify: '我没太听明白，可以展开讲讲吗？',
};

export type QuestionName = keyof typeof QUESTIONS;

/**
 * Keyed by how a name begins. A new question whose name starts with none of these is reported as a
 * FOLLOW_UP.
 */
const KINDS = {
  intro: 'SELF_INTRO',
  project: 'PROJECT_DEEP_DIVE',
  skill: 'SKILL_CHECK',
  behavior: 'BEHAVIORAL',
  hr: 'BEHAVIORAL',
  scenario: 'JD_SCENARIO',
  clarify: 'CLARIFY',
};

/** What follows the introduction; a shorter practice gets the first of them. */
const OUTLINES: Record<PracticeType, QuestionName[]> = {
  COMPREHENSIVE: [
    'project-key-step',
    'skill-slow',
    'behavior-conflict',
    'project-trouble',
    'skill-design',
    'behavior-mistake',
    'hr-leaving',
  ],
  PROJECT_DEEP_DIVE: [
    'project-key-step',
    'project-trouble',
    'project-result',
    'project-again',
    'skill-design',
    'behavior-deadline',
    'behavior-conflict',
  ],
  INTRO_BEHAVIORAL: [
    'behavior-conflict',
    'behavior-mistake',
    'behavior-deadline',
    'behavior-lead',
    'project-result',
    'hr-choice',
    'hr-plan',
  ],
  HR: [
    'hr-leaving',
    'hr-choice',
    'behavior-conflict',
    'hr-plan',
    'behavior-mistake',
    'behavior-lead',
    'behavior-deadline',
  ],
};

/** Only engineers are asked about systems. */
const WITHOUT_TECHNOLOGY: Partial<Record<QuestionName, QuestionName>> = {
  'skill-slow': 'skill-priority',
  'skill-design': 'skill-learning',
};

export type PracticeSetup = Pick<
  PracticeSessionRequest,
  'practiceType' | 'interviewerStyle' | 'questionCount' | 'voice' | 'positionCategory' | 'jdContent'
>;

export function kindOf(name: QuestionName): string {
  // 'project-result' begins with 'project' and gives PROJECT_DEEP_DIVE; 'METHOD' matches nothing
  // and gives FOLLOW_UP. clarify has its own entry, so it doesn't end up there.
  return Object.entries(KINDS).find(([group]) => name.startsWith(group))?.[1] ?? 'FOLLOW_UP';
}

/**
 * Starts with the introduction and has questionCount names, at most eight, since each list adds
 * seven. With a job description at least three are needed, because with(2, …) throws a RangeError
 * on a shorter list.
 */
export function outlineFor(setup: PracticeSetup): QuestionName[] {
  // A name without a substitute falls through to itself, so for other positions 'skill-slow'
  // becomes 'skill-priority' while 'hr-plan' stays.
  const rest = OUTLINES[setup.practiceType].map(
    (name) => (setup.positionCategory !== 'tech' && WITHOUT_TECHNOLOGY[name]) || name,
  );
  // Cut before the scenario is put in, so that it replaces a question and the count stays. A
  // COMPREHENSIVE practice of three for an engineer asks intro, project-key-step and skill-slow;
  // with a job description the last becomes scenario.
  const outline = ['intro' as const, ...rest].slice(0, setup.questionCount);
  // In the third place, where the recorded answer of a trial fits it.
  return setup.jdContent ? outline.with(2, 'scenario') : outline;
}
