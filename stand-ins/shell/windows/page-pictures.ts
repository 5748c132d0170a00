import { createHash } from 'node:crypto';
import { on } from 'node:events';
import type { Session } from '../chromium/connection';

/** For so long a page may look the same before whoever waits for a change has to ask again. */
const LOOK_LIMIT_MS = 3000;

/** A page as a PNG, and what to call that look of it. */
export interface Look {
  name: string;
  picture: Buffer;
}

export async function takePicture(session: Session, seeThrough: boolean): Promise<Buffer> {
  if (seeThrough) {
    // Said for each picture, since the browser doesn't keep it.
    const color = { r: 0, g: 0, b: 0, a: 0 };
    await session.send('Emulation.setDefaultBackgroundColorOverride', { color });
  }
  const { data } = await session.send('Page.captureScreenshot', { optimizeForSpeed: true });
  return Buffer.from(data, 'base64');
}

/**
 * Settles once the page looks different from what was `seen`. Each time the browser starts anew,
 * with the picture of that moment: one that went on showing its pictures could leave out the last.
 */
export async function nextLook(session: Session, seen: string): Promise<Look | undefined> {
  const signal = AbortSignal.timeout(LOOK_LIMIT_MS);
  const pictures = on(session.events, 'Page.screencastFrame', { signal });
  session.tell('Page.stopScreencast');
  session.tell('Page.startScreencast', {
    format: 'png',
    // No more than are looked at, and the newest of those that come meanwhile.
    maxFramesInFlight: 1,
    sendLastFrame: true,
  });
  try {
    for await (const [{ data, sessionId }] of pictures) {
      const name = createHash('sha256').update(data).digest('base64');
      if (name !== seen) return { name, picture: Buffer.from(data, 'base64') };
      session.tell('Page.screencastFrameAck', { sessionId });
    }
  } catch {
    // It has looked the same for all that time.
  } finally {
    const othersWait = session.events.listenerCount('Page.screencastFrame') > 0;
    if (!othersWait) session.tell('Page.stopScreencast');
  }
}
