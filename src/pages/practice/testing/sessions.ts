import type { PracticeSessionRequest } from '#shared/practice/records';
import { isParsedResume } from '#shared/resumes/resume';
import { api } from '../../frame/api/api';

/** An answer that leaves nothing to follow up on. */
export const FULL_ANSWER =
  '我先量了时间花在哪里，因为六成都在等接口，所以把接口拆成了两段，上线后对比了一周，首屏快了一半。';

/** Has the server begin a practice for whoever is signed in. */
export async function createSession(more: Partial<PracticeSessionRequest> = {}): Promise<string> {
  const { id } = await api.createPracticeSession({
    requestKey: crypto.randomUUID(),
    resumeId: (await api.getResumes()).find(isParsedResume)?.id ?? '',
    position: '前端工程师',
    round: '模拟练习 · 综合',
    positionCategory: 'tech',
    practiceType: 'COMPREHENSIVE',
    interviewerStyle: 'BUSINESS_LEAD',
    questionCount: 3,
    voice: false,
    presenter: 'mascot',
    ...more,
  });
  return id;
}
