/** What closing a window means. Facts in, decision out. */

interface MainWindowCloseFacts {
  platform: string;
  quitting: boolean;
  /** The user wants the application to go on in the tray. */
  keepInTray: boolean;
  trayAlive: boolean;
}

type MainWindowCloseAction = 'allow' | 'hide' | 'quit';

export function mainWindowCloseAction(facts: MainWindowCloseFacts): MainWindowCloseAction {
  if (facts.quitting) return 'allow';
  if (facts.platform === 'darwin') return 'hide';
  // Without a tray nothing would lead back to a hidden window.
  return facts.keepInTray && facts.trayAlive ? 'hide' : 'quit';
}

/** On macOS everybody knows that a closed window leaves its application running. */
export function shouldShowCloseToTrayNotice(facts: {
  platform: string;
  alreadyShown: boolean;
}): boolean {
  return facts.platform === 'win32' && !facts.alreadyShown;
}

interface FloatingCloseFacts {
  /** The core itself closes the window. */
  programmatic: boolean;
  quitting: boolean;
  interviewActive: boolean;
  /** The page is there to show the question. */
  rendererReady: boolean;
}

export function shouldConfirmFloatingClose(facts: FloatingCloseFacts): boolean {
  if (facts.programmatic || facts.quitting) return false;
  return facts.interviewActive && facts.rendererReady;
}
