/*
 * Runs the rating card and the career card in a page against a played server and a fake core. The
 * tests steer the server's next replies, press and type as a user would, and then look at the
 * page, at the bodies sent and at `core.asksBeforeQuit`, which tells whether a written comment
 * would be lost. Several tests show a card twice, because what a new card recalls from an earlier
 * one is the point.
 */
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ReactNode } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { seedInterviews } from '../../../../stand-ins/server/areas/interviews-seed';
import { newCue } from '../../../../stand-ins/server/steering';
import { FeedbackDrawerHost } from '../../feedback/drawer-host';
import { useFeedbackDrawerStore } from '../../feedback/index';
import { useAuthStore } from '../../frame/session/auth-store';
import { SIGNED_OUT } from '../../frame/session/session-record';
import { useUpdateStore } from '../../frame/stores/update-store';
import { FakeCore } from '../../frame/testing/fake-core';
import { signInOn } from '../../frame/testing/on-the-server';
import { openPage } from '../../frame/testing/open-page';
import { pressWhenReady } from '../../frame/testing/press';
import { playServer } from '../../frame/testing/server';
import { CareerAskCard, InterviewRatingCard } from '../index';
import { bodiesSent, prepareRenewal } from '../testing/person';

const STATE = 'GET /feedbacks/ratings/{id}';
const RATE = 'PUT /feedbacks/ratings/{id}';
const SAVE = 'PATCH /user/career-profile';
/**
 * The defaults only satisfy the types: with an empty id the rating card shows nothing, so a seed
 * that is too short makes the tests fail at their first press.
 */
const [first = '', second = '', third = ''] = seedInterviews(0).map(({ id }) => id);

/**
 * One server serves the whole file, while the core is new for each test.
 */
const server = await playServer();
let core: FakeCore;
beforeEach(() => {
  core = new FakeCore();
  core.answer('app:version', () => '1.4.2');
  signInOn(server);
});

/**
 * The earlier page is unmounted first, so a second call stands for going to another page and not
 * for two cards side by side.
 */
function show(element: ReactNode): void {
  cleanup();
  openPage([{ path: '/', element }]);
}

const showRating = (id: string): void =>
  show(
    <>
      <FeedbackDrawerHost />
      <InterviewRatingCard interviewId={id} kind="LIVE" />
    </>,
  );

const pick = async (label: string) => fireEvent.click(await screen.findByLabelText(label));

test('a comment outlasts a new token and a look at another page, until it is sent', async () => {
  const comment = () => screen.findByRole<HTMLInputElement>('textbox');
  showRating(first);
  await pressWhenReady('不好用');
  await userEvent.type(await comment(), '提示来得太慢');
  (await prepareRenewal())();
  expect((await comment()).value).toBe('提示来得太慢');

  showRating(second);
  await pressWhenReady('不好用');
  // The second card begins empty because the form's name holds the interview id, yet quitting
  // still asks, for the first interview's comment is kept.
  expect([(await comment()).value, core.asksBeforeQuit]).toEqual(['', true]);
  showRating(first);
  expect((await comment()).value).toBe('提示来得太慢');
  await pressWhenReady('提交');
  await screen.findByText(/谢谢，已收到/);
  expect(core.asksBeforeQuit).toBe(false);
  // Without this the server would report the rating as given and no question would appear. With
  // it, the empty box shows that the comment was forgotten and not just hidden.
  server.steer.always(STATE).answer({ state: 'ASK' });
  showRating(first);
  await pressWhenReady('不好用');
  expect((await comment()).value).toBe('');
});

test('a comment is forgotten once the server says that it has the rating', async () => {
  // One press makes two attempts: the reply to the first is lost, and the repeat gets the 503. The
  // page reports a failure although the server has the rating.
  server.steer.next(RATE).dropReply();
  server.steer.next(RATE).refuse(503, { message: '正在升级' });
  showRating(first);
  await pressWhenReady('不好用');
  await userEvent.type(await screen.findByRole('textbox'), '提示来得太慢');
  await pressWhenReady('提交');
  await screen.findByText('正在升级');

  server.steer.next(STATE).refuse(500);
  showRating(first);
  // `asksBeforeQuit` is true already, so the test has to wait for the failed read before the next
  // check means anything. A read that fails tells nothing about the rating, and the comment stays.
  await waitFor(() => expect(server.log.at(-1)).toMatchObject({ status: 500 }));
  expect(core.asksBeforeQuit).toBe(true);
  showRating(first);
  await waitFor(() => expect(core.asksBeforeQuit).toBe(false));
});

test('a comment takes no more words once it is on its way', async () => {
  const arrived = newCue();
  // Holds the reply back, so the card stays busy until the cue is given.
  server.steer.next(RATE).until(arrived).work();
  showRating(first);
  await pressWhenReady('不好用');
  await userEvent.type(await screen.findByRole('textbox'), '慢');
  await pressWhenReady('提交');
  await userEvent.type(screen.getByRole('textbox'), '，也不准');
  expect(screen.getByRole('textbox')).toHaveProperty('value', '慢');
  arrived.give();
  await screen.findByText(/谢谢，已收到/);
});

test('whoever wants no more questions is not asked about their comment either', async () => {
  server.steer.next(RATE).refuse(500);
  showRating(first);
  await pressWhenReady('不好用');
  await userEvent.type(await screen.findByRole('textbox'), '慢');
  // The second press folds the reasons, which brings back the button for no more questions. The
  // comment is hidden but still kept, so quitting asks.
  await pressWhenReady('不好用');
  expect(core.asksBeforeQuit).toBe(true);
  await pressWhenReady('不再询问');
  await waitFor(() => expect(core.asksBeforeQuit).toBe(false));
});

test('chosen reasons come back after an expired login', async () => {
  showRating(first);
  await pressWhenReady('不好用');
  await pick('提示太慢');
  // Taken before the sign-out, so that the same user can sign in again below.
  const { token, user } = useAuthStore.getState();
  act(() => useAuthStore.setState(SIGNED_OUT));
  expect(screen.queryByLabelText('提示太慢')).toBeNull();
  act(() => useAuthStore.setState({ token, user, isLoggedIn: true }));
  expect(await screen.findByLabelText('提示太慢')).toHaveProperty('checked', true);
  // Reasons without a comment are brought back, but don't count as unsaved work.
  expect(core.asksBeforeQuit).toBe(false);
});

test('a thumbs-down goes with its reasons, and survives a failed attempt', async () => {
  server.steer.next(RATE).refuse(503, { message: '服务正在维护' });
  showRating(first);
  await pressWhenReady('不好用');
  // Picked against the order of the list: the body is expected to hold the reasons as they were
  // chosen.
  await pick('其他');
  await pick('提示太慢');
  await userEvent.click(screen.getByRole('textbox'));
  // 301 characters are pasted and the field keeps 200 of them, the space and 199 others. Trimming
  // takes the space away, which leaves the 199 expected below.
  await userEvent.paste(` ${'慢'.repeat(300)}`);
  await pressWhenReady('提交');
  await screen.findByText('服务正在维护');
  await pressWhenReady('提交');
  await screen.findByText(/谢谢，已收到/);

  const verdict = { rating: 'DOWN', reasons: ['其他', '提示太慢'], comment: '慢'.repeat(199) };
  expect(bodiesSent(server, RATE).at(-1)).toEqual({
    ...verdict,
    appVersion: '1.4.2',
    platform: 'darwin',
  });
});

test('the third dismissal in a row ends the asking, and so does a running interview', async () => {
  const streak = () => useFeedbackDrawerStore.getState().ratingStreak;
  // Two dismissals are already counted, so the one below makes three.
  act(() => useFeedbackDrawerStore.getState().setRatingStreak(2));
  showRating(second);
  await screen.findByText('好用');
  act(() => useUpdateStore.setState({ interviewActive: true }));
  expect(screen.queryByText('好用')).toBeNull();

  act(() => useUpdateStore.setState({ interviewActive: false }));
  await pressWhenReady('不再询问');
  await waitFor(() => expect(streak()).toBe(3));
  expect(localStorage.getItem('qv-feedback-rating-dismiss-streak')).toBe('3');

  // A new streak and an interview not yet dismissed bring the question back; a streak of 3 then
  // removes it while it is on display.
  act(() => useFeedbackDrawerStore.getState().setRatingStreak(0));
  showRating(third);
  await screen.findByText('好用');
  act(() => useFeedbackDrawerStore.getState().setRatingStreak(3));
  expect(screen.queryByText('好用')).toBeNull();
});

test('the career card thanks at once, and asks again when the save fails', async () => {
  const firstSave = newCue();
  // The first save waits for the cue and the second will fail. Thanks appear before either is
  // answered, because a change shows at once.
  server.steer.next(SAVE).until(firstSave).work();
  server.steer.next(SAVE).refuse(500);
  show(<CareerAskCard />);
  await pick('社招');
  await pick('技术岗');
  expect(screen.getByRole('status').textContent).toContain('谢谢，已记下');

  firstSave.give();
  await screen.findByText('没保存上，请稍后再试');
  // After the failure the card shows what the server last confirmed: the stage is kept and the
  // track is undone.
  expect(screen.getAllByRole('radio', { checked: true })).toEqual([screen.getByLabelText('社招')]);
  // Each body holds just its own change, and there is no third one: a 500 isn't tried again.
  expect(bodiesSent(server, SAVE)).toEqual([
    { careerStage: 'EXPERIENCED', source: 'report_card' },
    { roleTrack: 'TECH', source: 'report_card' },
  ]);
});

test('who declines the career card is noted as asked', async () => {
  show(<CareerAskCard />);
  await pressWhenReady('不想填');
  // Checked without waiting: the card goes before the server has answered.
  expect(screen.queryByText('阶段')).toBeNull();
  await waitFor(() =>
    expect(bodiesSent(server, 'POST /user/career-profile/ask-dismissed')).toEqual([{}]),
  );
});
