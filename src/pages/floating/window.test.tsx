import { cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fakePrivacy } from '#shared/privacy/testing/fake-privacy';
import { newCue } from '../../../stand-ins/server/steering';
import { productEvents } from '../frame/api/product-events/product-events';
import { playServer } from '../frame/testing/server';
import { createFirstSoundDetector } from './live/first-sound';
import { button, CONTEXT, openInterview } from './testing/open-interview';

const STYLE = 'PUT /interviews/{id}/answer-style';

const server = await playServer();

test('a pause shows at once, and the core has the last word', async () => {
  const { tell, heard, status } = await openInterview();
  tell('shortcut:toggle-pause');
  expect(status()).toBe('已暂停 · 计时停止');
  await userEvent.click(button('继续 ⌃⌥⌘P'));
  expect(heard(/pause|resume/)).toEqual([['interview:pause'], ['interview:resume']]);
  tell('interview:state', { state: 'paused' });
  expect(status()).toBe('已暂停 · 计时停止');
});

test('a window that is called up without an interview says so until one begins', async () => {
  const { tell, heard, status } = await openInterview((core) =>
    core.answer('interview:context', () => null),
  );
  const seen = () => [status(), button('结束').hasAttribute('disabled')];
  tell('shortcut:toggle-pause');
  expect([seen(), heard(/pause|resume/)]).toEqual([['没有进行中的面试', true], []]);
  tell('interview:active', { active: true });
  expect(seen()).toEqual(['正在检查会议声音…', false]);
  tell('interview:active', { active: false });
  expect(seen()).toEqual(['没有进行中的面试', true]);
});

test('a silent meeting gets its advice after ninety seconds of listening, pauses left out', async () => {
  const { tell, pass, status, say } = await openInterview();
  const advice = () => screen.queryByText('还没听到面试官的声音');
  await pass(7000);
  expect(status()).toBe('正在检查会议声音…');
  await pass(1000);
  expect(status()).toBe('等待会议开始检查');
  tell('interview:state', { state: 'paused' });
  await pass(600_000);
  tell('interview:state', { state: 'active' });
  await pass(81_000);
  expect(advice()).toBeNull();
  await pass(1000);
  expect(advice()).toBeTruthy();

  tell('audio:interviewer-frames', { flowing: false });
  await userEvent.click(button('知道了'));
  expect(advice()).toBeNull();
  tell('audio:interviewer-frames', { flowing: true });
  expect(advice()).toBeTruthy();
  say('interviewer', 'i1', '能听到吗');
  expect([advice(), status()]).toEqual([null, '已连接 · 等待问题']);
});

test('a meeting that is heard says so for two seconds, and gets other advice if nobody speaks', async () => {
  const { tell, pass, status } = await openInterview();
  await pass(2000);
  tell('audio:output-level', { rms: 0, ts: 0 });
  await pass(2000);
  tell('audio:output-level', { rms: 0.01, ts: 0 });
  await pass(300);
  tell('audio:output-level', { rms: 0.01, ts: 0 });
  expect(status()).toBe('已听到会议声音');
  await pass(1700);
  expect(status()).toBe('已连接 · 等待问题');
  await pass(14_000);
  expect(screen.getByText('还没识别到面试官说话')).toBeTruthy();
});

test('nobody is sent to check their sound while recognition is refused', async () => {
  const { tell, pass, status } = await openInterview();
  const report = vi.spyOn(productEvents, 'track');
  onTestFinished(() => report.mockRestore());
  const advice = () => document.querySelector('.qv-transcript-silence') !== null;
  await pass(90_000);
  expect([advice(), status()]).toEqual([true, '等待会议开始检查']);
  tell('stt:status', { channel: 'interviewer', status: 'disabled' });
  expect([advice(), status()]).toEqual([false, '已连接 · 等待问题']);
  tell('audio:interviewer-frames', { flowing: false });
  expect(advice()).toBe(false);
  // The sound that comes now would bring other advice.
  tell('audio:output-level', { rms: 0.01, ts: 0 });
  await pass(300);
  tell('audio:output-level', { rms: 0.01, ts: 0 });
  const shown = report.mock.calls.filter(([name]) => name === 'interview.silence_hint_shown');
  expect(shown).toEqual([[expect.any(String), { where: 'card', kind: 'no-sound' }]]);
  tell('stt:status', { channel: 'interviewer', status: 'ready' });
  expect(advice()).toBe(true);
});

test('a screen reader tells of the sound check, pauses and trouble, but not of each sentence', async () => {
  const { tell, say, ask, status } = await openInterview();
  const read = () => document.querySelector('.qv-floating-phase[aria-live=polite]')?.textContent;
  expect(read()).toBe('正在检查会议声音…');

  const partial = { type: 'partial', speaker: 'interviewer', key: 'i1', atMs: 0 } as const;
  tell('stt:transcript', { ...partial, text: '你好' });
  expect([status(), read()]).toEqual(['正在听', undefined]);
  say('interviewer', 'i1', '你好');
  expect([status(), read()]).toEqual(['已连接 · 等待问题', undefined]);
  ask(1, '介绍一下自己', '我做过支付');
  expect([status(), read()]).toEqual(['已生成 · Q1', undefined]);

  tell('shortcut:toggle-pause');
  expect(read()).toBe('已暂停 · 计时停止');
  tell('shortcut:toggle-pause');
  tell('stt:error', { code: 'PERMISSION_MIC', message: '没有权限', permission: 'microphone' });
  expect(read()).toBe('音频连接异常 · 正在恢复');
});

test.each([
  {
    sound: 'speech with a breath',
    levels: [
      [1, 0],
      [0, 100],
      [1, 200],
      [1, 300],
    ],
    heard: true,
  },
  {
    sound: 'three clicks',
    levels: [
      [1, 0],
      [0, 60],
      [1, 140],
      [0, 200],
      [1, 300],
    ],
    heard: false,
  },
  {
    sound: 'a hum at the threshold',
    levels: [
      [0.5, 0],
      [0.5, 400],
    ],
    heard: false,
  },
  {
    sound: 'a clock that went back',
    levels: [
      [1, 0],
      [1, 200],
      [1, 100],
      [1, 350],
    ],
    heard: false,
  },
])('$sound is sound: $heard', ({ levels, heard }) => {
  const feed = createFirstSoundDetector(0.5);
  expect(levels.map(([level = 0, atMs = 0]) => feed(level, atMs)).at(-1)).toBe(heard);
});

test('trouble with the microphone shrinks to a dot, comes back, and goes when it is over', async () => {
  const { tell, status } = await openInterview();
  tell('stt:error', { code: 'INPUT_CAPTURE_FAILED', message: '打不开' });
  tell('audio:mic-issue', { issue: 'not-found', recovered: false });
  expect(status()).not.toContain('异常');
  await userEvent.click(button('关闭提示'));
  await userEvent.click(button(/没找到麦克风/));
  expect(button('换麦克风')).toBeTruthy();
  tell('audio:mic-issue', { issue: null, recovered: true });
  expect(screen.queryByText(/没找到麦克风/)).toBeNull();
  await screen.findByText(/麦克风恢复了/);
});

test('a missing permission is named, and its settings are opened', async () => {
  const { tell, status, heard } = await openInterview();
  tell('stt:error', { code: 'PERMISSION_MIC', message: '没有权限', permission: 'microphone' });
  expect(status()).toBe('音频连接异常 · 正在恢复');
  expect(heard(/open-settings/)).toEqual([['permission:open-settings', 'microphone']]);
});

test('a page that comes after a failure of capture still names it', async () => {
  await openInterview((core) =>
    core.answer('audio:state', () => ({
      running: true,
      mode: 'stt' as const,
      inputUid: '',
      outputUid: '',
      micIssue: null,
      sttConnected: false,
      interviewerFramesFlowing: true,
      lastCaptureError: {
        kind: 'output' as const,
        code: 'OUTPUT_CAPTURE_FAILED',
        message: '听不到会议的声音',
      },
    })),
  );
  expect(screen.getByRole('alert').textContent).toBe('听不到会议的声音');
});

const styles = () =>
  server.log.filter(({ request }) => request.endsWith('/answer-style')).map(({ body }) => body);
const chosen = () =>
  [...document.querySelectorAll('.qv-chip[aria-pressed=true]')].map((chip) => chip.textContent);

test('a page that is loaded anew shows the style chosen last; another interview has its own', async () => {
  server.steer.always(STYLE).answer({});
  await openInterview();
  await userEvent.click(button('设置'));
  await userEvent.click(button('架构师'));
  await waitFor(() => expect(styles()).toMatchObject([{ answerDepth: 'architect' }]));
  cleanup();

  const { tell } = await openInterview();
  await userEvent.click(button('设置'));
  expect(chosen()).toEqual(['架构师', '专业稳重']);
  const another = { ...CONTEXT, interviewId: 'another', positionTrack: 'tech' };
  tell('interview:context-changed', another);
  expect(chosen()).toEqual(['高级开发', '专业稳重']);
  tell('interview:context-changed', {
    ...CONTEXT,
    interviewId: 'third',
    answerDepth: 'biz-senior',
  });
  expect(chosen()).toEqual(['资深', '专业稳重']);
  tell('interview:context-changed', another);
  await userEvent.click(button('自然口语'));
  await waitFor(() =>
    expect(styles().slice(1)).toEqual([
      { answerDepth: 'senior', answerTone: 'conversational', positionTrack: 'tech' },
    ]),
  );
});

test.each([
  ['fails too', '高级开发'],
  ['is saved', '架构师'],
  ['is saved late', '架构师'],
])(
  'when a change of style fails and the one before it %s, the server’s style shows',
  async (before, depth) => {
    const { toast } = await openInterview();
    await userEvent.click(button('设置'));
    const cue = newCue();
    const first = server.steer.next(STYLE).until(cue);
    if (before === 'fails too') first.refuse(404);
    else first.answer({});
    fireEvent.click(button('架构师'));
    await waitFor(() => expect(styles()).toHaveLength(1));
    server.steer.next(STYLE).refuse(404);
    fireEvent.click(button('自然口语'));
    expect(chosen()).toEqual(['架构师', '自然口语']);
    if (before !== 'is saved late') cue.give();
    await waitFor(() => expect(toast()).toContain('已改回「专业稳重」'));
    cue.give();
    await waitFor(() => expect(chosen()).toEqual([depth, '专业稳重']));
    expect(styles().at(-1)).toEqual({ answerDepth: 'architect', answerTone: 'conversational' });
  },
);

test.each([
  ['is hidden', true, {}],
  ['isn’t hidden', false, { contentProtection: false }],
  ['leaves a black box', false, { contentProtectionSupport: 'black-box' }],
] as const)(
  'where the window %s, its panel is said to be hidden: %s',
  async (_how, isSaid, facts) => {
    await openInterview((core) => core.answer('privacy:status', () => fakePrivacy(facts)));
    await userEvent.click(button(/^麦克风/));
    expect(screen.queryByText(/弹层同样在截屏与共享时隐藏/) !== null).toBe(isSaid);
  },
);

test('Escape closes one layer at a time, and calls off a screenshot last', async () => {
  const { tell, say, paragraphs, heard, pass } = await openInterview((core) =>
    core.answer('privacy:status', () => fakePrivacy({})),
  );
  const layers = () =>
    ['本场隐私与权限', '继续面试', '复制文本', '本场面试', '即将识别截图里的题目'].filter((text) =>
      screen.queryByText(text),
    );
  async function pressEscape(): Promise<string[]> {
    await userEvent.keyboard('{Escape}');
    await pass(180);
    return layers();
  }
  tell('screenshot:countdown', { requestId: 'a', countdownMs: 2000, matchedPhrase: '看屏幕' });
  await screen.findByText('命中：「看屏幕」');
  await userEvent.click(button('设置'));
  await userEvent.click(button(/^麦克风/));
  expect(await pressEscape()).toEqual(['本场面试', '即将识别截图里的题目']);
  await userEvent.click(button(/^麦克风/));
  tell('interview:confirm-end');
  expect(await pressEscape()).toEqual(['本场面试', '即将识别截图里的题目']);
  expect(await pressEscape()).toEqual(['即将识别截图里的题目']);
  say('interviewer', 'i1', '为什么？');
  fireEvent.contextMenu(paragraphs()[0] as Element);
  tell('interview:confirm-end');
  expect(await pressEscape()).toEqual(['复制文本', '即将识别截图里的题目']);
  expect(await pressEscape()).toEqual(['即将识别截图里的题目']);
  expect(await pressEscape()).toEqual([]);
  expect(heard(/auto-capture/)).toEqual([['interview:cancel-auto-capture', { requestId: 'a' }]]);
});
