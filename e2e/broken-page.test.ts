/*
 * Breaks a page by a crash or a hang, then reloads it from the dialog that follows. The recovery
 * is read from the server's log, because a page that loads anew sends its GET requests again.
 */
import { expect, test } from 'vitest';
import { startQuorvel } from './quorvel';

// Each row holds the name, the request that breaks the page, the dialog's title and the kinds of
// report expected; a hang sends none.
test.each([
  ['crashed', 'crashPage', 'Quorvel 遇到了问题', ['renderer_crashed']],
  ['hung', 'hangPage', '应用无响应', []],
] as const)('a %s page starts anew on "重新加载"', async (_what, breakPage, title, reported) => {
  const quorvel = await startQuorvel();
  const { shell, server } = quorvel;
  await quorvel.windowAt((hash) => hash.startsWith('#/login'));
  const window = await quorvel.until('its window', async () =>
    (await shell.ask('listWindows')).find(({ visible }) => visible),
  );
  await shell.ask(breakPage, window.id);
  await quorvel.until('the dialog', async () => (await shell.ask('listDialogs')).length > 0);

  const questions = () => server.log.filter(({ request }) => request.startsWith('GET ')).length;
  // Counted before the answer, so a higher number later means that requests came after it.
  const before = questions();
  await shell.ask('answerDialog', '重新加载');
  await quorvel.until('its page again', async () => questions() > before);

  expect((await shell.ask('listDialogs')).map((dialog) => dialog.title)).toEqual([title]);
  const reports = () =>
    server.log
      .filter(({ request }) => request === 'POST /system/client-error')
      .map(({ body }) => (body as { kind: string }).kind)
      .filter((kind) => kind !== 'update_event');
  await expect.poll(reports).toEqual(reported);
  await quorvel.quit();
});
