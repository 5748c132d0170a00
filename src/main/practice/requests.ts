import * as v from 'valibot';
import { ifValid } from '#shared/base/schemas';
import { isCanonicalUuid } from '#shared/base/uuid';
import { isWellFormedToken } from '#shared/session/token-shape';
import { answer } from '../bridge/answer';
import { noteSessionFinished } from '../statistics/index';
import type { PracticeEndJournal } from './end-journal';
import { finishWords, type LastWordsSource } from './last-words';
import type { PracticeMicrophone } from './microphone';
import type { PracticeController } from './practice-controller';

const Token = v.custom<string>(isWellFormedToken);
const SESSION = {
  sessionId: v.pipe(v.custom<string>(isCanonicalUuid), v.toLowerCase()),
  token: Token,
};
const DeviceUid = ifValid(v.string());
const Seconds = ifValid(v.pipe(v.number(), v.finite()));
const HeldUp = v.array(v.pipe(v.string(), v.toLowerCase()));
const Flag = ifValid(v.boolean());
const Switch = v.fallback(v.object({ on: v.boolean() }), { on: false });

export function registerPracticeRequests(
  controller: PracticeController,
  microphone: PracticeMicrophone,
  journal: PracticeEndJournal,
  words: LastWordsSource,
): void {
  const refused = new Error('PRACTICE_SENDER_FORBIDDEN');
  const strictly = { refused, unreadable: new Error('PRACTICE_REQUEST_INVALID') };
  const done = (_outcome: unknown) => ({ ok: true }) as const;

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
  answer('practice:end', {
    ...strictly,
    read: [v.object({ ...SESSION, nativeDurationSeconds: Seconds, isHeldUp: Flag })],
    async reply(request) {
      const result = await controller.end(request);
      noteSessionFinished('practice');
      return result;
    },
  });
  answer('practice:replay-ends', {
    ...strictly,
    read: [v.object({ token: Token, ownerId: v.string(), heldUp: HeldUp })],
    reply: ({ token, ownerId, heldUp }) => journal.replay(token, ownerId, heldUp),
  });
}
