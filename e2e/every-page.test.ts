import { expect } from 'vitest';
import { seedInterviews } from '../stand-ins/server/areas/interviews-seed';
import { seedJobTargets } from '../stand-ins/server/areas/jobs-seed';
import { SEED_PRACTICE_ID } from '../stand-ins/server/areas/practice/seed';
import { seedResumes } from '../stand-ins/server/areas/resumes';
import { accessibilityFaults } from './accessibility';
import { test } from './fixture';
import { goTo } from './page-verbs';

/** By a name that the compiler can't follow: it would check all pages as a part of these tests. */
const AREAS = '../src/pages/areas';
const { ROUTES } = (await import(AREAS)) as { ROUTES: { path: string; stands: string }[] };

/** What a page with an id in its address is about; the first that fits. */
const SUBJECTS: [RegExp, { id: string }[]][] = [
  [/^\/jobs/, seedJobTargets(0)],
  [/^\/resumes/, seedResumes(0)],
  [/^\/practice/, [{ id: SEED_PRACTICE_ID }]],
  [/^\//, seedInterviews(0)],
];

const BROKEN = /页面出了点问题|页面不存在/;

function addressOf(path: string): string {
  const [, [subject] = []] = SUBJECTS.find(([area]) => area.test(path)) ?? [];
  return path.replace(/:\w+\??/g, subject?.id ?? '');
}

test.for(ROUTES.filter(({ stands }) => stands !== 'in its own window'))(
  '$path opens, and everybody can use it in both themes',
  async ({ path, stands }, { quorvel }) => {
    const isOpenToAll = stands === 'before the login';
    const at = addressOf(path);
    const page = await (isOpenToAll ? quorvel.forgetEverybody() : quorvel.signIn({ at }));
    if (isOpenToAll) await goTo(page, at);

    expect(await page.locator('body').innerText()).not.toMatch(BROKEN);
    expect(page.url().includes('#/login')).toBe(path.startsWith('/login'));
    expect(await accessibilityFaults(page, path)).toEqual([]);
  },
);
