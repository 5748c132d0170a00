import { act, screen, within } from '@testing-library/react';
import { App } from 'antd';
import { useLayoutEffect } from 'react';
import type { SttChannel } from '#shared/audio/channel';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import type { InterviewContext } from '#shared/interview/context';
import { INTERVIEW } from '#shared/knowledge/answers/testing/records';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { FakeCore } from '../../frame/testing/fake-core';
import { openPage } from '../../frame/testing/open-page';
import { signIn } from '../../frame/testing/sign-in';
import { GuideProvider } from '../../guides/index';
import { createLive, type Live } from '../live/live';
import { LiveContext } from '../live/live-context';
import { startLive } from '../live/start';
import { Screen } from '../screen/screen';

export const CONTEXT: InterviewContext = {
  interviewId: INTERVIEW,
  position: '前端开发工程师',
  company: '',
  jd: '',
  round: '二面',
  answerDepth: 'senior',
  answerTone: 'professional',
  positionTrack: '',
  seniority: '',
  deviceMode: '',
};

function Page({ live }: { live: Live }) {
  const { message } = App.useApp();
  useLayoutEffect(() => startLive(live, message), [live, message]);
  return (
    <LiveContext value={live}>
      <GuideProvider surface="main">
        <Screen />
      </GuideProvider>
    </LiveContext>
  );
}

/** The floating page in a running interview, with a played core and a clock that stands still. */
export async function openInterview(prepare?: (core: FakeCore) => void) {
  const core = new FakeCore();
  const clock = new FakeClock();
  const idle = { pendingOperationIds: [], updates: [] };
  core.answer('interview:context', () => CONTEXT);
  core.answer('interview:drain', () => true);
  core.answer('interview:end', () => ({ duration: 0 }));
  core.answer('knowledge-answer:state', () => idle);
  core.answer('knowledge-expansion:state', () => idle);
  core.answer('knowledge-screenshot:state', () => idle);
  core.answer('knowledge-screenshot-retry:state', () => idle);
  prepare?.(core);
  signIn('u1');

  openPage([{ path: '/', element: <Page live={createLive(clock)} /> }]);

  const pass = (ms = 0) => act(() => clock.advance(ms));
  const tell = <Name extends EventName>(name: Name, ...args: EventArgs<Name>) =>
    act(() => core.tell(name, ...args));
  const options = (list: string) =>
    within(screen.getByRole('listbox', { name: list })).getAllByRole('option');
  const textOf = (selector: string) => document.querySelector(selector)?.textContent;
  await pass();
  tell('stt:status', { channel: 'interviewer', status: 'ready' });

  let spokenMs = 0;
  return {
    core,
    pass,
    tell,
    say(speaker: SttChannel, key: string, text: string): void {
      const sentence = { key, text, beginMs: spokenMs, endMs: ++spokenMs };
      tell('stt:transcript', { type: 'sentence', speaker, sentence });
    },
    /** Without an answer, the round stays open. */
    ask(roundNum: number, text: string, answer?: string): void {
      tell('question:new', { roundNum, text, sourceType: 'voice' });
      if (answer) tell('answer:chunk', { roundNum, chunk: answer, isEnd: true, latencyMs: 812.4 });
    },
    /** What the page has asked or told the core under these names, in order. */
    heard: (names: RegExp) => core.heard.filter(([name]) => names.test(name)),
    paragraphs: () => options('实时转写'),
    questions: () => options('面试官问题'),
    status: () => textOf('.qv-floating-phase'),
    answer: () => textOf('.qv-answer-body'),
    toast: () => textOf('.qv-floating-toast'),
  };
}

export const button = (name: string | RegExp) => screen.getByRole('button', { name });
