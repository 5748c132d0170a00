/*
 * Sends two SMS requests against a played server and watches the store's single pending entry pass
 * from the first to the second.
 */
import { expect, test, vi } from 'vitest';
import { playServer } from '../../frame/testing/server';
import { sendSmsWithCaptcha, useSmsCaptchaStore } from './sms-captcha';

const server = await playServer();
const pending = () => useSmsCaptchaStore.getState().pending;

test('of two requests that want a picture read, the older one gives up', async () => {
  // The refusal has to be standing, as both sends must end up waiting for a picture.
  server.steer.always('POST /auth/sms/send').refuse(400, { errorCode: 'CAPTCHA_REQUIRED' });
  const older = sendSmsWithCaptcha('13800000001');
  await vi.waitFor(() => expect(pending()?.phone).toBe('13800000001'));
  const newer = sendSmsWithCaptcha('13800000002');

  // Parking the newer request settles the older with false, before anybody has read a picture.
  expect(await older).toBe(false);
  expect(pending()?.phone).toBe('13800000002');
  pending()?.resolve(true);
  expect([await newer, pending()]).toEqual([true, null]);
});
