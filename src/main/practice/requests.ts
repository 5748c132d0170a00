/*
 * Connects the page's practice requests to the controller, the microphone and the keeper of ends.
 * What the page sends is checked against a schema before a handler sees it. Running the practice
 * goes through the controller, while kept answers and replays go straight to the keeper, which
 * calls a session `interviewId`.
 */
import * as v from 'valibot';
import { ifValid } from '#shared/base/schemas';
import { isCanonicalUuid } from '#shared/base/uuid';
import type { AnswerInHand, OwnedPractice } from '#shared/practice/core-link';
import { isWellFormedToken } from '#shared/session/token-shape';
import { answer } from '../bridge/answer';
import { A_MOMENT, TWO_SECONDS } from '../files/retry-while-busy';
import type { EndKeeper } from '../interview/index';
import { noteSessionFinished } from '../statistics/index';
import { finishWords, type LastWordsSource } from './last-words';
import type { PracticeMicrophone } from './microphone';
import type { PracticeController } from './practice-controller';
import { HeldAnswer } from './practice-ends';

const Token = v.custom<string>(isWellFormedToken);
const Uuid = v.custom<string>(isCanonicalUuid);
/**
 * The session id is lowercased because the controller compares ids as plain strings; another
 * spelling would pass for another practice.
 */
const PRACTICE = { sessionId: v.pipe(Uuid, v.toLowerCase()), ownerId: Uuid };
const SESSION = { ...PRACTICE, token: Token };
const DeviceUid = ifValid(v.string());
const Seconds = ifValid(v.pipe(v.number(), v.finite()));
/**
 * Anything unreadable turns listening off, so this request needs no error for bad input.
 */
const Switch = v.fallback(v.object({ on: v.boolean() }), { on: false });

export function registerPracticeRequests(
  controller: PracticeController,
  microphone: PracticeMicrophone,
  ends: EndKeeper<AnswerInHand>,
  words: LastWordsSource,
): void {
  const refused = new Error('PRACTICE_SENDER_FORBIDDEN');
  const strictly = { refused, unreadable: new Error('PRACTICE_REQUEST_INVALID') };
  // Drops the outcome, so the page gets the same reply when there is no driver to act on.
  const done = (_outcome: unknown) => ({ ok: true }) as const;
  const { turnId, request } = HeldAnswer.entries;
  const sessionOf = ({ sessionId: interviewId, ownerId }: OwnedPractice) => ({
    interviewId,
    ownerId,
  });

  answer('practice:attach', {
    ...strictly,
    read: [v.object(SESSION)],
    reply: (request) => controller.attach(request),
  });
  answer('practice:start-capture', {
    ...strictly,
    read: [v.object({ ...SESSION, inputDeviceUid: DeviceUid })],
    reply: (request) => controller.startCapture(request),
  });
  answer('practice:listen', {
    refused,
    read: [Switch],
    reply: ({ on }) => done(microphone.driver?.setListening(on)),
  });
  answer('practice:user-action', { refused, reply: () => done(controller.noteAction()) });
  answer('practice:reset-turn', {
    ...strictly,
    read: [v.object({ said: v.string() })],
    reply: ({ said }) => done(microphone.driver?.reset(said)),
  });
  answer('practice:finish-words', {
    ...strictly,
    read: [v.object({ withinMs: v.pipe(v.number(), v.finite(), v.minValue(0)) })],
    reply: ({ withinMs }) => finishWords(words, withinMs).then(done),
  });
  answer('practice:stop-capture', { refused, reply: () => microphone.close().then(done) });
  // A null request clears what is kept for that turn.
  answer('practice:keep-answer', {
    ...strictly,
    read: [v.object({ ...PRACTICE, turnId, request: v.nullable(request) })],
    reply({ turnId, request, ...practice }) {
      const session = sessionOf(practice);
      // The server may have gone on while it still lacks the end of an earlier answer.
      const others = ends.answersOf(session).filter((answer) => answer.turnId !== turnId);
      // Keeping replaces the whole list, so other turns have to be passed along. With turns A and
      // B kept, a new text for B gives A and the new B; null for B leaves A.
      const answers = request ? [...others, { turnId, request }] : others;
      // A practice that goes on brings more in a few seconds.
      const patience = controller.goesOn(practice.sessionId) ? A_MOMENT : TWO_SECONDS;
      return done(ends.keepAnswers(session, answers, patience));
    },
  });
  answer('practice:end', {
    ...strictly,
    read: [v.object({ ...PRACTICE, token: ifValid(Token), nativeDurationSeconds: Seconds })],
    async reply(request) {
      const result = await controller.end(request);
      // Reached only after the end has been tried, whether or not the server has confirmed it.
      noteSessionFinished('practice');
      return result;
    },
  });
  answer('practice:take-back', {
    ...strictly,
    read: [v.object(PRACTICE)],
    reply: (practice) => ends.takeBack(sessionOf(practice)),
  });
  answer('practice:send-answers', {
    ...strictly,
    read: [v.object(SESSION)],
    reply({ token, ...practice }) {
      // Comes first so that the sending below can use this login.
      ends.noteLogin(practice.ownerId, token);
      return ends.sendAnswers(sessionOf(practice));
    },
  });
  answer('practice:replay-ends', {
    ...strictly,
    read: [v.object({ token: Token, ownerId: v.string() })],
    async reply({ token, ownerId }) {
      const { pending, volatile } = await ends.resolve(token, ownerId);
      // The page gets one figure for all that is outstanding: 1 pending and 2 volatile are
      // reported as 3.
      return { pending: pending + volatile };
    },
  });
}
