/*
 * Checks the device list against entries in which roles and real devices are mixed.
 */
import { expect, test } from 'vitest';
import { devicesOf } from './sound-page';

test('each device is listed once, and of the outputs only the one that can be heard', () => {
  // The default input's label ends in the names of both microphones; the longer match wins, so `b`
  // is the default and `a` isn't.
  const seen = [
    ['audioinput', 'default', '默认 - 耳机麦克风'],
    ['audioinput', 'communications', '通讯 - 麦克风'],
    ['audioinput', 'a', '麦克风'],
    ['audioinput', 'b', '耳机麦克风'],
    ['videoinput', 'c', '摄像头'],
    ['audiooutput', 'default', 'Default - 耳机'],
    ['audiooutput', 'd', '扬声器'],
    ['audiooutput', 'e', '耳机'],
  ].map(([kind = '', deviceId = '', label = '']) => ({ kind, deviceId, label }));

  expect(devicesOf(seen)).toEqual({
    input: [
      { uid: 'a', name: '麦克风', isDefault: false },
      { uid: 'b', name: '耳机麦克风', isDefault: true },
    ],
    output: [{ uid: 'e', name: '耳机', isDefault: true }],
  });
});
