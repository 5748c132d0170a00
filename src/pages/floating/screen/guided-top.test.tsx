/*
 * Walks through the guide and the help of the floating window as a user would. `openGuideAt`
 * starts the guide from the help and steps forward; the tests then interrupt it, hide its anchors
 * or resize the window, and read the progress with `shown` and what was stored with `record`. The
 * size of elements and of the window is faked for each test, since the guide depends on both.
 */
import { fireEvent, screen } from '@testing-library/react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { loadGuideRecord } from '#shared/guides/store';
import { defaultPrefsFor } from '#shared/prefs/prefs';
import { core } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { stopTime } from '../../frame/testing/stop-time';
import { button, CONTEXT, openInterview } from '../testing/open-interview';

type Interview = Awaited<ReturnType<typeof openInterview>>;

/** The anchors that take no room. */
let hidden: string[];

beforeEach(() => {
  hidden = [];
  // Each element measures 20 by 20, or nothing while its `data-guide` is in `hidden`. A plain
  // function is needed here, because an arrow function would not get the element as `this`.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (this: Element) {
    const size = hidden.includes(this.getAttribute('data-guide') ?? '') ? 0 : 20;
    return new DOMRect(10, 10, size, size);
  });
  resize(600, 400);
  onTestFinished(() => {
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  });
});

/**
 * The sizes are set before the event, so whoever listens already reads the new ones.
 */
function resize(width: number, height: number): void {
  vi.stubGlobal('innerWidth', width);
  vi.stubGlobal('innerHeight', height);
  fireEvent(window, new Event('resize'));
}

const press = (text: string | RegExp) => fireEvent.click(screen.getByText(text));
const key = (name: string, on: Element = document.body) => fireEvent.keyDown(on, { key: name });
const shown = () => document.querySelector('.qv-guide-progress')?.textContent;
const record = () => loadGuideRecord(localStorage, 'u1', 'floating-live');

/**
 * Starting over begins at step 1, so step 3 takes two clicks on 下一步.
 */
async function openGuideAt(step: number): Promise<Interview> {
  const interview = await openInterview();
  key('F1');
  press('重新看一遍');
  for (let at = 1; at < step; at += 1) press('下一步');
  return interview;
}

test.each<[string, (interview: Interview) => unknown]>([
  ['a sentence of the interviewer', ({ say }) => say('interviewer', 'i1', '先做个自我介绍吧')],
  ['a question', ({ ask }) => ask(1, '为什么离职？')],
  ['a shortcut', ({ tell }) => tell('shortcut:mark-question')],
  ['typing', () => fireEvent.change(screen.getByRole('textbox'), { target: { value: '什么' } })],
])('%s closes the guide, and the help takes it up again', async (_, happen) => {
  const interview = await openGuideAt(3);
  // The user's own words and a blank sentence of the interviewer don't count as something
  // happening; the guide stays at step 3.
  interview.say('me', 'm1', '您好');
  interview.say('interviewer', 'i0', ' ');
  expect(shown()).toBe('3 / 14');

  happen(interview);
  expect([shown(), button('使用帮助').dataset.dot]).toEqual([undefined, 'true']);
  key('?');
  press('继续看引导（3/14）');
  // The help goes on at the step where the guide was interrupted, and the stored `shownCount` is
  // still 0.
  expect([shown(), record().shownCount]).toEqual(['3 / 14', 0]);
});

test('settings and the question before the end only hide it; another interview closes it', async () => {
  const { tell } = await openGuideAt(2);
  for (const name of ['设置', '结束']) {
    fireEvent.click(button(name));
    expect(shown()).toBeUndefined();
    // Escape closes the layer on top, and the guide comes back at the same step.
    key('Escape');
    expect(shown()).toBe('2 / 14');
  }
  tell('interview:context-changed', { ...CONTEXT, interviewId: 'another' });
  expect([shown(), record().resumeStepId]).toEqual([undefined, undefined]);
});

test('the arrow keys stay with the window unless they are pressed in the guide', async () => {
  await openGuideAt(2);
  key('ArrowRight');
  expect(shown()).toBe('2 / 14');
  // The same kind of key, pressed on a button of the guide, goes back from step 2 to step 1, whose
  // anchor is `fw.status`.
  key('ArrowLeft', screen.getByText('下一步'));
  expect(document.querySelector('[data-guide-focus]')?.getAttribute('data-guide')).toBe(
    'fw.status',
  );
  key('Escape');
  expect([shown(), document.querySelector('[data-guide-focus]')]).toEqual([undefined, null]);
});

test('a step whose element doesn’t come is passed over, in the direction of the walk', async () => {
  await openGuideAt(2);
  const pass = stopTime();
  hidden = ['fw.manual-input'];
  press('下一步');
  // The guide waits 3000 for the anchor of step 3: after 2900 nothing is shown, 100 later step 4
  // is.
  await pass(2900);
  expect(shown()).toBeUndefined();
  await pass(100);
  expect(shown()).toBe('4 / 14');

  // Going back from step 4 meets the missing anchor again and must end at step 2, not return to 4.
  key('ArrowLeft', screen.getByText('下一步'));
  await pass(3000);
  expect(shown()).toBe('2 / 14');
});

test('it goes on as a tour in a larger window, and can be switched off at its end and on again', async () => {
  await openGuideAt(14);
  resize(680, 480);
  await screen.findByText('上一步');
  press('下次不用提醒我');
  press('完成');
  expect(record()).toMatchObject({ completedVersion: 1, dontRemind: true });
  key('F1');
  press('恢复提醒');
  expect(screen.getByText('本引导不再提醒')).toBeTruthy();
});

test('the help names the keys in use, and those that another program holds', async () => {
  const shortcuts = {
    ...usePreferencesStore.getState().shortcuts,
    markQuestion: 'Alt+K',
    toggleFloating: 'Alt+Control+H',
  };
  usePreferencesStore.setState({ shortcuts });
  await openInterview((core) =>
    core.answer('screenshot:shortcut-conflict', () => ({
      message: '被占用了',
      actions: [],
      notify: false,
    })),
  );
  key('F1');
  // `getByText` fails on a second match, so only the mark key may be called customised, and not
  // Alt+Control+H.
  expect(screen.getByText('已自定义').closest('div')?.textContent).toBe('标记问题⌥K已自定义');
  await screen.findByText('被占用了', { selector: '.qv-help *' });
  key('Escape');
  expect(screen.queryByText('鼠标操作')).toBeNull();
});

test.each(['darwin', 'win32', 'linux'])(
  'on %s the help calls no default customised',
  async (platform) => {
    usePreferencesStore.setState({ shortcuts: defaultPrefsFor(platform).shortcuts });
    await openInterview(() => Object.assign(core(), { platform }));
    key('F1');
    // Fails if the help isn't open; otherwise the check below would pass on an empty screen.
    screen.getByText('标记问题', { selector: 'dt' });
    expect(screen.queryByText('已自定义')).toBeNull();
  },
);
