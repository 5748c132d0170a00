import { readFileSync } from 'node:fs';
import type { Session } from '../chromium/connection';
import displayMedia from '../page/display-media?script';
import loudspeakers from '../page/loudspeakers?script';
import type { SoundQuestion } from '../page/messages';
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

/**
 * A browser has no loopback. A page that the core admits to it hears a file, or silence. A played
 * microphone gets its file the same way.
 */
export function offerSystemSound(contents: WebContents, session: Session): void {
  const handler = contents.session.displayMediaHandler;
  if (!handler) return;
  session.tell('Runtime.addBinding', { name: ASK_BINDING });
  session.tell('Page.addScriptToEvaluateOnNewDocument', { source: displayMedia });
  session.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name !== ASK_BINDING) return;
    const { id, device } = JSON.parse(payload) as SoundQuestion;
    const answer = (isAdmitted: boolean): void => {
      const file = settings.sound?.[device];
      const played = file ? readFileSync(file, 'base64') : '';
      session.tell('Runtime.evaluate', {
        expression: `standInShellGrantSound(${id}, ${JSON.stringify(isAdmitted ? played : null)})`,
      });
    };
    // The browser itself has admitted the page to the microphone.
    if (device === 'microphone') return answer(true);
    handler({ frame: contents.mainFrame }, ({ video, audio }) =>
      answer(Boolean(video) && audio === 'loopback'),
    );
  });
}
