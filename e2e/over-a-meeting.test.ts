import { expect, test } from 'vitest';
import { startInterview } from './in-interview';
import { startQuorvel } from './quorvel';

test('on a Mac, with the meeting in full screen, our small windows show and nothing stops to ask', async () => {
  const quorvel = await startQuorvel({ platform: 'darwin' });
  const { shell, server } = quorvel;
  const { main } = await startInterview(quorvel);
  const { id } = await quorvel.windowOf(main);
  const overMeeting = async () =>
    (await shell.ask('listWindows'))
      .filter(({ visible, overFullScreen }) => visible && overFullScreen)
      .map(({ url }) => /#\/([a-z-]+)/.exec(url)?.[1]);

  expect(await overMeeting()).toEqual(['floating']);
  await shell.ask('pressShortcut', 'Control+Alt+S');
  await quorvel.until('the overlay', async () => (await overMeeting())[0] === 'screenshot-overlay');

  await shell.ask('hangPage', id);
  const loads = () => server.log.filter(({ request }) => request === 'GET /user/profile').length;
  const before = loads();
  await shell.ask('crashPage', id);
  await quorvel.until('the main page again', async () => loads() > before);
  expect(await shell.ask('listDialogs')).toEqual([]);
});
