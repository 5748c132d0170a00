import { expect, test } from 'vitest';
import type { AppBridge } from '#shared/bridge/app-bridge';
import { contextOf, readStartRequest, subscribeInterviewContext } from './context';

const ID = '0b0f6f0e-5a53-4c0c-9d55-3f6d8f1c2a11';

test('a context holds what the form said and nothing of the login', () => {
  const start = readStartRequest({
    interviewId: ID,
    token: 'secret',
    knowledge: { protocolVersion: 1, ownerId: ID.toUpperCase() },
    position: ' 后端 ',
    company: null,
    positionTrack: 'new-grad-backend',
    seniority: 'Senior',
    deviceMode: 'a'.repeat(17),
  });

  expect(start && contextOf(start)).toEqual({
    interviewId: ID,
    position: ' 后端 ',
    company: '',
    jd: '',
    round: '',
    answerDepth: '',
    answerTone: '',
    positionTrack: 'new-grad-backend',
    seniority: '',
    deviceMode: '',
  });
});

test.each([
  ['no record', 'start'],
  ['a launch key that is no UUID', { interviewId: ID, launchRequestKey: 'key' }],
  ['another protocol', { interviewId: ID, knowledge: { protocolVersion: 2, ownerId: ID } }],
  ['an owner that is no UUID', { interviewId: ID, knowledge: { protocolVersion: 1, ownerId: '' } }],
  ['knowledge without an interview', { knowledge: { protocolVersion: 1, ownerId: ID } }],
])('a start with %s is not read', (_what, sent) => {
  expect(readStartRequest(sent)).toBeUndefined();
});

test.each([
  ['the reply, when nothing else happens', [], ['asked']],
  ['only the event that came before the reply', ['event'], ['told']],
  ['nothing once it has left', ['leave', 'event'], []],
])('a page gets %s', async (_what, meanwhile, expected) => {
  const applied: string[] = [];
  const listeners = new Set<(context: object) => void>();
  const bridge = {
    on: (_name: string, listener: (context: object) => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    invoke: async () => ({ interviewId: 'asked' }),
  } as unknown as AppBridge;

  const leave = subscribeInterviewContext(bridge, ({ interviewId }) => applied.push(interviewId));
  for (const step of meanwhile) {
    if (step === 'leave') leave();
    else for (const listener of listeners) listener({ interviewId: 'told' });
  }
  await Promise.resolve();

  expect(applied).toEqual(expected);
});
