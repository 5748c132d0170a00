import { expect, test } from 'vitest';
import { INTERVIEW_FILES } from '../stand-ins/capture/recording';
import { askCore } from './ask-core';
import { startInterview } from './in-interview';
import { startQuorvel } from './quorvel';
import { linesOf } from './transcript';

const { candidate: microphone = '', interviewer: speakers = '' } = INTERVIEW_FILES;

test('the shell’s own microphone and system sound become the same text', async () => {
  const quorvel = await startQuorvel({ listens: true, sound: { microphone, speakers } });
  const { main, floating } = await startInterview(quorvel, { sound: 'the recorded interview' });

  const said = [linesOf('interviewer'), linesOf('candidate')].flatMap((lines) => lines.slice(0, 2));
  const shown = async () => (await floating.locator('body').textContent()) ?? '';
  await quorvel.until('the second answer', async () => (await shown()).includes('最后扩容。'));
  for (const line of said) expect(await shown()).toContain(line);

  const { input } = await askCore(main, 'audio:devices');
  expect(input.filter(({ isDefault }) => isDefault)).toHaveLength(1);
  const switchTo = (uid = '') =>
    askCore(main, 'audio:switch-device', { kind: 'input', deviceUid: uid });
  expect([await switchTo('gone'), await switchTo(input.at(-1)?.uid)]).toMatchObject([
    { ok: false },
    { ok: true },
  ]);
});
