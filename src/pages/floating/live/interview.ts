/*
 * Keeps the window's state in step with the interview that the core reports, and sends the user's
 * pauses and style changes out. Events about its running state go through `enter`, which holds an
 * expired interview at its end. A context goes through `applyContext`, which tells a first
 * interview from a replaced one and then asks the core for knowledge answers. A style change is
 * shown first and saved after; the counters in `live.styleChanges` settle what is shown when saves
 * overlap or fail.
 */
import * as v from 'valibot';
import { readStored, readStoredJson, tryToStore } from '#shared/base/page-storage';
import type { InterviewContext } from '#shared/interview/context';
import { parsePositionTrack } from '#shared/launch/answer-profile';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { core, tryCore } from '../../frame/bridge';
import { onExpired } from './ending';
import { applyExpansionUpdate } from './expansions';
import { subscribeInterviewContext } from './interview-context';
import { applyAnswerUpdate } from './knowledge-answers';
import { askAudioState } from './lines';
import { type Live, together, whileShown } from './live';
import { type AnswerStyle, FRESH_INTERVIEW, type LiveState } from './state';
import { showToast } from './toast';

const INTERVIEW_ID_KEY = 'interviewId';
/** The core knows only the style of the launch, and would give that to a page loaded anew. */
const CHOSEN_STYLE_KEY = 'qv.floating.answer-style';
const STYLE_FAILED_TOAST_MS = 3000;

const ChosenStyle = v.object({
  interviewId: v.string(),
  style: v.object({ depth: v.string(), tone: v.string() }),
});

/** Which interview this is, its clock, and whether it runs. */
export function followInterview(live: Live): () => void {
  return together(
    core().on('interview:timer', ({ formatted, elapsed }) =>
      live.set({ elapsedText: formatted, elapsedSeconds: elapsed }),
    ),
    core().on('interview:state', ({ state }) => enter(live, state)),
    core().on('interview:active', ({ active }) => enter(live, active ? 'active' : 'none')),
    core().on('interview:expired', (expiry) => {
      // Set first, so that the expiry is already in the state when `enter` calls `onExpired`.
      live.set({ expiry });
      enter(live, 'expired');
    }),
    core().on('shortcut:toggle-pause', () => togglePause(live)),
    subscribeInterviewContext(core(), (context) =>
      context ? applyContext(live, context) : enter(live, 'none'),
    ),
  );
}

/** Shown at once; the core's answer then says what holds. */
export function togglePause(live: Live): void {
  const { interviewState } = live.get();
  if (interviewState === 'expired' || interviewState === 'none') return;
  const pausing = interviewState === 'active';
  enter(live, pausing ? 'paused' : 'active');
  core().send(pausing ? 'interview:pause' : 'interview:resume');
}

/** `labelOf` names the choice that comes back if the server doesn't take the new one. */
export async function changeStyle(
  live: Live,
  change: Partial<AnswerStyle>,
  labelOf: (style: AnswerStyle) => string,
) {
  const { style: previous, positionTrack } = live.get();
  const style = { ...previous, ...change };
  chooseStyle(live, style);
  const interviewId = readStored(sessionStorage, INTERVIEW_ID_KEY);
  if (!interviewId) return;

  const { styleChanges: changes } = live;
  const isShown = whileShown(live);
  // Only the first of overlapping changes takes `previous` as the server's style, since a later
  // one starts from a style that isn't confirmed. Choose B and then C from A, as turns 1 and 2:
  // `stored` stays A. If C fails first, A is shown again; if B is saved after that, `failed` and
  // `latest` are both 2, and B is shown.
  if (changes.underWay++ === 0) changes.stored = previous;
  const turn = ++changes.latest;
  const extra = positionTrack ? { positionTrack } : {};
  const isStored = await api
    .updateAnswerStyle(interviewId, style.depth, style.tone, extra)
    .then(() => true)
    .catch(() => false);
  // Counted down before the interview is checked; otherwise a switch during a save would leave the
  // count above zero, and `stored` would not be taken afresh.
  changes.underWay--;
  if (!isShown()) return;
  if (isStored) {
    changes.stored = style;
    // The last change has failed meanwhile, and this is what the server has after all.
    if (changes.failed === changes.latest) chooseStyle(live, style);
    return;
  }
  changes.failed = turn;
  // An older failure changes nothing on screen, where a newer choice stands that its own reply
  // will settle.
  if (turn !== changes.latest) return;
  chooseStyle(live, changes.stored);
  const text = t('floating.drawer.styleSaveFailed', { name: labelOf(changes.stored) });
  showToast(live, text, 'info', STYLE_FAILED_TOAST_MS);
}

function chooseStyle(live: Live, style: AnswerStyle): void {
  const { interviewId } = live.get();
  live.set({ style });
  tryToStore(sessionStorage, CHOSEN_STYLE_KEY, JSON.stringify({ interviewId, style }));
}

function styleOf(context: InterviewContext, before: AnswerStyle): AnswerStyle {
  const { interviewId, answerDepth, answerTone } = context;
  const chosen = readStoredJson(sessionStorage, CHOSEN_STYLE_KEY);
  // A choice counts only for the interview it was made in; another one starts from its context.
  if (v.is(ChosenStyle, chosen) && chosen.interviewId === interviewId) return chosen.style;
  return { depth: answerDepth || before.depth, tone: answerTone || before.tone };
}

function enter(live: Live, interviewState: LiveState['interviewState']): void {
  // No later event revives an expired interview, and a second expiry doesn't run `onExpired`
  // again.
  if (live.get().interviewState === 'expired') return;
  live.set({ interviewState });
  if (interviewState === 'expired') onExpired(live);
}

function applyContext(live: Live, context: InterviewContext): void {
  const { interviewId, position, round } = context;
  const before = live.get();
  // A page that had no id yet isn't switching, so its state isn't reset.
  const isAnother = Boolean(
    interviewId && before.interviewId && interviewId !== before.interviewId,
  );
  live.set({
    ...(isAnother && FRESH_INTERVIEW),
    interviewId: interviewId || before.interviewId,
    sttError: undefined,
    positionTrack: parsePositionTrack(context.positionTrack),
    position: position || before.position,
    roundName: round || before.roundName,
    style: styleOf(context, before.style),
  });
  // What follows needs the id in the state already: `applyAnswerUpdate` passes over updates of
  // another interview.
  if (!interviewId) return;
  tryToStore(sessionStorage, INTERVIEW_ID_KEY, interviewId);
  if (isAnother) {
    live.removedCards.clear();
    void askAudioState(live);
  }
  void catchUpWithKnowledge(live);
}

/** The core keeps knowledge answers, so a window that was loaded again gets them back. */
async function catchUpWithKnowledge(live: Live): Promise<void> {
  const isShown = whileShown(live);
  const answers = await tryCore('knowledge-answer:state');
  if (!isShown()) return;
  // An answer that came as an event during the wait isn't overwritten, because a revision no
  // higher than the one held is skipped.
  for (const update of answers?.updates ?? []) applyAnswerUpdate(live, update);
  const expansions = await tryCore('knowledge-expansion:state');
  for (const update of expansions?.updates ?? []) applyExpansionUpdate(live, update);
}
