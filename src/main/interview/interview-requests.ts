/*
 * Answers the requests that pages send about launching, running and ending an interview. Each
 * payload is first read by a schema, then passed to the launches, the slot, the ending or the
 * keeper of ends, which hold the state; the handlers keep none. A payload that can't be read gets
 * a fixed answer instead: false where the page expects a yes or no, an error where it has to know
 * that nothing was done.
 */
import { type IpcMainInvokeEvent, session } from 'electron';
import * as v from 'valibot';
import { isCanonicalUuid } from '#shared/base/uuid';
import { readStartRequest } from '#shared/interview/context';
import { parseTranscriptDrain } from '#shared/interview/transcript-drain';
import { SIGN_OUT_REASONS } from '#shared/session/sign-out';
import { isWellFormedToken } from '#shared/session/token-shape';
import { clearWechatCookies } from '#shared/session/wechat-frame';
import { isInterviewActive } from '../activity/interview-state';
import { signalSignOut } from '../activity/sign-out-signal';
import { answer, listen } from '../bridge/answer';
import { getFloatingWindow } from '../bridge/open-windows';
import type { EndKeeper } from './end-keeper';
import { drainPending, Ending, savePending } from './ending';
import { InflightRound } from './interview-ends';
import type { InterviewSlot } from './interview-slot';
import { noteFloatingPageListens } from './interview-windows';
import { Launches } from './launches';
import { runEach } from './surroundings';

const Uuid = v.custom<string>(isCanonicalUuid);
/**
 * Anything but a boolean reads as false, so a malformed flag can't block an end: review: 'yes'
 * ends the interview without the review notice.
 */
const Choice = v.fallback(v.boolean(), false);

/**
 * A list left out counts as empty, but one round without a numeric roundNum makes the whole
 * request unreadable, so no round is dropped silently.
 */
const Rounds = v.optional(v.array(InflightRound), []);

const EndRequest = v.nullish(
  v.object({ inflight: Rounds, takenOver: Choice, review: Choice, again: Choice }),
  { takenOver: false, review: false, again: false },
);

/**
 * With no floating window open the right side is undefined, so no sender matches.
 */
const isFromFloating = ({ sender }: IpcMainInvokeEvent): boolean =>
  sender === getFloatingWindow()?.webContents;

export function registerLaunchRequests(slot: InterviewSlot): void {
  const launches = new Launches(slot);
  answer('interview:is-active', isInterviewActive);
  answer('interview:launch-state', () => launches.state());
  // The floating window only learns whether an interview is active; a request from elsewhere
  // prepares a launch.
  answer('interview:prepare-launch', (from) =>
    isFromFloating(from) ? { active: isInterviewActive() } : launches.prepare(),
  );
  answer('interview:block-launch', {
    read: [Uuid],
    refused: false,
    unreadable: false,
    reply: (key) => launches.block(key),
  });
  answer('interview:start', {
    read: [readStartRequest],
    unreadable: false,
    reply: (request) => launches.start(request),
  });
}

export function registerRunningRequests(slot: InterviewSlot): void {
  // For the floating page this request also signals that it listens now. That is noted before the
  // retelling, which is meant for a page that can hear it. Without an interview the answer is
  // null.
  answer('interview:context', (from) => {
    if (isFromFloating(from)) {
      noteFloatingPageListens();
      slot.current?.retell();
    }
    return slot.current?.context ?? null;
  });
  listen('interview:pause', () => slot.current?.pause());
  listen('interview:resume', () => slot.current?.resume());
}

export function registerEndRequests(
  slot: InterviewSlot,
  ends: Pick<EndKeeper<unknown>, 'resolve'>,
): void {
  // One instance serves all the handlers below, because the barrier that a drain or an end waits
  // on is kept inside it and 'interview:drained' has to find it there.
  const ending = new Ending(slot);
  answer('interview:drain', {
    read: [v.object({ interviewId: v.string() })],
    refused: drainPending(),
    unreadable: drainPending(),
    reply: ({ interviewId }) => ending.drain(interviewId),
  });
  // The page echoes the barrier it was sent. A stale echo, with an older token for instance, gets
  // false and leaves the wait running.
  answer('interview:drained', {
    read: [parseTranscriptDrain],
    refused: false,
    unreadable: false,
    reply: (barrier) => ending.acknowledge(barrier),
  });
  answer('interview:save-rounds', {
    read: [v.object({ interviewId: v.string(), inflight: Rounds })],
    unreadable: savePending(),
    reply: ({ interviewId, inflight }) => ending.saveRounds(interviewId, inflight),
  });
  answer('interview:end', {
    read: [EndRequest],
    unreadable: savePending(),
    reply: (request) => ending.end(request ?? {}),
  });
  // Goes to the keeper and not to the slot, so it needs no running interview. Being strict, the
  // schema also turns down a request with extra keys.
  answer('interview:settle-ends', {
    read: [v.strictObject({ token: v.custom<string>(isWellFormedToken), ownerId: Uuid })],
    refused: new Error('NATIVE_END_SENDER_FORBIDDEN'),
    unreadable: new Error('NATIVE_END_REQUEST_INVALID'),
    reply: ({ token, ownerId }) => ends.resolve(token, ownerId),
  });
  // An unknown reason is read as 'logout', so it can't stop the sign-out.
  answer('interview:drop-login', {
    read: [v.fallback(v.picklist(SIGN_OUT_REASONS), 'logout')],
    reply(reason) {
      // The phone pair is voided first because it is reached through slot.current, which signing
      // out empties.
      runEach(
        () => slot.current?.voidPhonePair(),
        () => signalSignOut(reason),
        () => slot.signedOut(),
        () => clearWechatCookies(session.defaultSession.cookies),
      );
      return { ok: true };
    },
  });
}
