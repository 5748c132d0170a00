import { existsSync, readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { InterviewRecord } from '#shared/api/interview';
import { SESSION_KEY } from '#shared/session/session-key';
import { askCore } from './ask-core';
import type { Quorvel } from './quorvel';
import { stretchTimeLimits } from './time-limits';

interface InterviewOptions {
  /** What the computer plays from the start on. */
  sound?: 'the recorded interview' | 'silence';
  /** The knowledge bases that ground the answers. */
  baseIds?: string[];
}

interface Choices {
  baseIds?: string[] | undefined;
}

export interface RunningInterview {
  id: string;
  main: Page;
  floating: Page;
}

const FORM = {
  position: '前端开发工程师',
  company: '云杉科技',
  round: '一面',
  answerDepth: 'senior',
  answerTone: 'professional',
};

/** Signs in and starts a live interview without the launch page. It needs an application of its own. */
export async function startInterview(
  quorvel: Quorvel,
  { sound = 'silence', baseIds }: InterviewOptions = {},
): Promise<RunningInterview> {
  const main = await quorvel.signIn();
  if (sound === 'silence') await quorvel.shell.ask('steerSound', 'play', {});
  if (quorvel.listens || sound !== 'silence') await quorvel.modelsLoaded();
  const id = await startFrom(main, quorvel.server.url, { baseIds });
  if (!id) throw new Error(`The interview didn't start. The core has written:\n${quorvel.log}`);
  return { id, main, floating: await quorvel.floatingWindow() };
}

/** What the launch page does, from a main window that is signed in. Gives the id when it has started. */
export async function startFrom(
  main: Page,
  apiBase: string,
  { baseIds }: Choices = {},
): Promise<string | undefined> {
  const stored = await main.evaluate((key) => localStorage.getItem(key), SESSION_KEY);
  const token = (await askCore(main, 'secret:open', JSON.parse(stored ?? '').state.token)) ?? '';

  // The page trusts the server's certificate, which this process doesn't.
  const ask = <Data>(path: string, body?: object): Promise<Data> =>
    main.evaluate(
      async ({ url, token, body }) => {
        const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };
        const sent = body && { method: 'POST', body: JSON.stringify(body) };
        const { code, data, message } = await (await fetch(url, { headers, ...sent })).json();
        if (code !== 0) throw new Error(`${url}: ${message}`);
        return data;
      },
      { url: apiBase + path, token, body },
    );
  const [resume] = await ask<{ id: string }[]>('/resumes');
  const { id, userId } = await ask<InterviewRecord>('/interviews', {
    ...FORM,
    resumeId: resume?.id,
    positionCategory: 'tech',
    knowledgeSelection: baseIds && { protocolVersion: 1, baseIds },
  });

  const knowledge = baseIds && ({ protocolVersion: 1, ownerId: userId } as const);
  const started = await askCore(main, 'interview:start', {
    ...FORM,
    interviewId: id,
    token,
    knowledge,
  });
  return started ? id : undefined;
}

/**
 * Fills the launch page from one of the person's jobs. Its list unfolds in jerks and what arrives late
 * pushes the form down, so nothing here aims at a place.
 */
export async function fillLaunchForm(main: Page): Promise<void> {
  await main.getByRole('combobox', { name: '从我的岗位选' }).press('ArrowDown');
  await main.getByRole('option', { name: '云杉智造 · 面试中' }).dispatchEvent('click');
  // The page may have been opened for another job, whose summary stands there already.
  await expect
    .poll(() => main.getByRole('combobox', { name: '目标公司' }).inputValue())
    .toBe('云杉智造');
  await main.getByRole('radio', { name: '技术二面' }).press('Space');
}

/** On the launch page of a silent computer, starts an interview for one of the person's jobs. */
export async function launchFromForm(main: Page): Promise<void> {
  await fillLaunchForm(main);
  const restoreTimeLimits = await stretchTimeLimits(main);
  await Promise.all([
    main.waitForRequest((sent) => sent.method() === 'POST' && sent.url().endsWith('/interviews')),
    main.getByRole('button', { name: '开始面试 ▶' }).click(),
  ]);
  await restoreTimeLimits();
}

export async function typeQuestion(floating: Page, question: string): Promise<void> {
  // A page that doesn't know its interview yet keeps the question in its field.
  await floating.locator('.qv-floating-job:not(:empty)').waitFor();
  await floating.getByRole('textbox', { name: /回车生成回答/ }).fill(question);
  await floating.keyboard.press('Enter');
}

export async function shownSeconds(floating: Page): Promise<number> {
  const shown = await floating.getByRole('timer').innerText();
  return shown.split(':').reduce((seconds, part) => seconds * 60 + Number(part), 0);
}

/** Gives the way to the last seconds that the interview's clock has shown, also once it is gone. */
export async function watchClock(floating: Page): Promise<() => number> {
  // The clock ticks on until the end: listening begins before the look at it, so no tick is missed.
  const shown: number[] = [];
  await floating.exposeFunction('noteSeconds', (seconds: number) => void shown.push(seconds));
  await floating.evaluate(`appBridge.on('interview:timer', ({ elapsed }) => noteSeconds(elapsed))`);
  shown.push(await shownSeconds(floating));
  return () => Math.max(...shown);
}

/** Ends it as a person does, and gives the last seconds that its clock showed. */
export async function endInterview(quorvel: Quorvel, floating: Page): Promise<number> {
  const lastSeconds = await watchClock(floating);
  await floating.getByRole('button', { name: '结束', exact: true }).click();
  await clickLast(quorvel, floating, '结束面试');
  return lastSeconds();
}

/** Clicks the button of a dialog that ends the interview, which may close the window at once. */
export async function pressLast(floating: Page, name: string): Promise<void> {
  const button = floating.getByRole('alertdialog').getByRole('button', { name });
  await button.waitFor();
  await button.click().catch((error: unknown) => {
    if (!floating.isClosed()) throw error;
  });
}

/** As `pressLast`, and waits until the window has gone. */
export async function clickLast(quorvel: Quorvel, floating: Page, name: string): Promise<void> {
  await pressLast(floating, name);
  await quorvel.until('the end of the interview', async () => floating.isClosed());
}

/** The ends on disk that the server hasn't confirmed. */
export function endFiles({ userData }: Quorvel): string[] {
  const root = join(userData, 'native-end-intents');
  const paths = existsSync(root) ? readdirSync(root, { recursive: true, encoding: 'utf8' }) : [];
  return paths.filter((path) => path.endsWith('.end')).map((path) => basename(path));
}
