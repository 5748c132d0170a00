import { readWav } from '../../capture/recording';
import type { Session } from '../chromium/connection';
import displayMedia from '../page/display-media?script';
import loudspeakers from '../page/loudspeakers?script';
import { settings } from '../run';
import { soundControls } from '../system/sound';
import type { WebContents } from './web-contents';

const ASK_BINDING = 'standInShellAskSound';
const PLAYED_BINDING = 'standInShellPlayed';

/** What a page plays comes out of the computer's loudspeakers, where the capture module hears it. */
export function overhearPage(session: Session): void {
  session.tell('Runtime.addBinding', { name: PLAYED_BINDING });
  session.tell('Page.addScriptToEvaluateOnNewDocument', { source: loudspeakers });
  session.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name === PLAYED_BINDING) soundControls.steerSound('hum', Number(payload));
  });
}

/** A browser has no loopback. A page that the core admits to it hears a file, or nothing. */
export function offerSystemSound(contents: WebContents, session: Session): void {
  const handler = contents.session.displayMediaHandler;
  if (!handler) return;
  session.tell('Runtime.addBinding', { name: ASK_BINDING });
  session.tell('Page.addScriptToEvaluateOnNewDocument', { source: displayMedia });
  session.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name !== ASK_BINDING) return;
    handler({ frame: contents.mainFrame }, (streams) => {
      const played = Buffer.from(readWav(settings.sound?.speakers).buffer).toString('base64');
      const grant = streams?.video && streams.audio === 'loopback' ? played : null;
      session.tell('Runtime.evaluate', {
        expression: `standInShellGrantSound(${Number(payload)}, ${JSON.stringify(grant)})`,
      });
    });
  });
}
