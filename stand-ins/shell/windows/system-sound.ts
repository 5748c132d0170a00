import { readFileSync } from 'node:fs';
import type { Session } from '../chromium/connection';
import displayMedia from '../page/display-media?script';
import { settings } from '../run';
import type { WebContents } from './web-contents';

const ASK_BINDING = 'standInShellAskDisplay';

/** A browser has no loopback. A page that the core admits to it hears a file, or silence. */
export function offerSystemSound(contents: WebContents, session: Session): void {
  const handler = contents.session.displayMediaHandler;
  if (!handler) return;
  session.tell('Runtime.addBinding', { name: ASK_BINDING });
  session.tell('Page.addScriptToEvaluateOnNewDocument', { source: displayMedia });
  session.on('Runtime.bindingCalled', ({ name }) => {
    if (name !== ASK_BINDING) return;
    handler({ frame: contents.mainFrame }, ({ video, audio }) => {
      const file = settings.sound?.speakers;
      const played = file ? readFileSync(file, 'base64') : '';
      const grant = video && audio === 'loopback' ? played : null;
      session.tell('Runtime.evaluate', {
        expression: `standInShellGrantDisplay(${JSON.stringify(grant)})`,
      });
    });
  });
}
