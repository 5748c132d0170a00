/*
 * Gives the seeded account one finished practice with a report. It answers the questions of a real
 * `Interviewer` in turn, files the practice under a past date and then has the report written.
 */
import { wireTime } from '../../clock';
import { SEED_ACCOUNT } from '../../seed';
import type { World } from '../../world';
import type { PracticeBook } from './book';
import { Interviewer } from './interviewer';

export const SEED_PRACTICE_ID = '5c8e2b97-3f14-4a6d-b0e9-7d21c64fa853';

const DAYS_AGO = 12;
const LASTED_SECONDS = 560;

/**
 * Given in this order to whichever question is open, so a change in the interviewer's questions
 * can part an answer from what it replies to.
 */
const ANSWERS = [
  '我做了五年前端，最近两年负责商家后台的结算页，把首屏从四秒降到了两秒，也带过两位新人。之前做数据可视化编辑器，维护六十多个图表组件。',
  '主要是首屏太慢，要等四秒。我们先把接口拆成两段，首屏只取汇总，其余的滚动到了再取。',
  '拆接口是我提的，前端这一半也是我写的。',
  '先看监控，确认是接口慢还是渲染慢，然后对比最近的发布，回滚最可疑的那一次。上次我用了二十分钟就恢复了。',
];

/** The person's first practice, held with the same interviewer as all that follow. */
export function seedPractice(world: World, book: PracticeBook): void {
  // The seeded world may have no résumé; the project is then undefined and `resumeId` null.
  const [resume] = world.resumes;
  const interviewer = new Interviewer(
    {
      practiceType: 'COMPREHENSIVE',
      interviewerStyle: 'BUSINESS_LEAD',
      questionCount: 3,
      voice: true,
      positionCategory: 'tech',
    },
    resume?.parsedData?.projects?.[0],
  );
  for (const [at, text] of ANSWERS.entries()) {
    const requestKey = `answer ${at}`;
    const answer = { requestKey, text, inputMode: 'TEXT', durationMs: 90_000 } as const;
    // `open` is read anew for each answer, as closing a question changes it. Answers left over are
    // dropped.
    if (interviewer.open) interviewer.close(interviewer.open, requestKey, answer);
  }

  // Both times come from the world's clock, so the practice stays twelve days old.
  const startedMs = world.clock.now() - DAYS_AGO * 86_400_000;
  const practice = { id: SEED_PRACTICE_ID, requestKey: '', interviewer, usesKnowledge: false };
  book.add(practice, {
    id: SEED_PRACTICE_ID,
    userId: SEED_ACCOUNT.profile.id,
    mode: 'PRACTICE',
    status: 'COMPLETED',
    startedAt: wireTime(startedMs),
    endedAt: wireTime(startedMs + LASTED_SECONDS * 1000),
    durationSeconds: LASTED_SECONDS,
    company: '',
    position: '前端工程师',
    round: '模拟练习 · 综合',
    resumeId: resume?.id ?? null,
    jdContent: null,
  });
  book.writeReport(practice);
}
