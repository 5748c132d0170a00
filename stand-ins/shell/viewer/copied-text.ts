import { pageTargets, startedBrowser } from '../browser';
import type { Session } from '../chromium/connection';

export interface Copy {
  /** Counts them. */
  id: number;
  text: string;
}

/**
 * Only a page gets at Chromium's clipboard, so this one pastes what the others have copied. It leaves
 * an empty text there: what is copied once more counts once more.
 */
const PAGE = `{
  const field = document.body.appendChild(document.createElement('textarea'));
  field.onpaste = (event) => {
    event.preventDefault();
    const text = event.clipboardData.getData('text/plain');
    if (!text) return;
    field.value = text;
    document.execCommand('copy');
  };
  field.oncopy = (event) => {
    event.preventDefault();
    event.clipboardData.setData('text/plain', '');
  };
  field.focus();
  globalThis.take = () => [field.value, (field.value = '')][0];
}`;

let page: Promise<Session> | undefined;

async function openPage(): Promise<Session> {
  const { session } = await pageTargets().open({
    partition: 'clipboard',
    prepare() {},
    closed() {},
  });
  await session.send('Runtime.evaluate', { expression: PAGE });
  return session;
}

let last: Copy | undefined;

/** The text that was copied last in any window. */
export async function lastCopy(): Promise<Copy | undefined> {
  // The first window starts it, once its profile is prepared.
  if (!startedBrowser()) return undefined;
  page ??= openPage();
  const session = await page;
  await session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: ['paste'] });
  const { result } = await session.send('Runtime.evaluate', { expression: 'take()' });
  if (result.value) last = { id: (last?.id ?? 0) + 1, text: result.value };
  return last;
}
