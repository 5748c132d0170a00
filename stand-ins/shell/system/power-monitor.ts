import { app } from '../app';
import { ShellEvent, strictEmitter } from '../strict';
import { BrowserWindow } from '../windows/browser-window';

const EVENTS = ['suspend', 'resume', 'lock-screen', 'unlock-screen', 'shutdown'];

class PowerMonitor extends strictEmitter('powerMonitor', EVENTS) {}

export const powerMonitor = new PowerMonitor();

function announce(name: string): ShellEvent {
  const event = new ShellEvent();
  powerMonitor.emit(name, event);
  return event;
}

export const powerControls = {
  /** Only the news of it: the core's timers go on. */
  sleep: (): void => void announce('suspend'),
  wake: (): void => void announce('resume'),
  lockScreen: (): void => void announce('lock-screen'),
  unlockScreen: (): void => void announce('unlock-screen'),
  /**
   * The system asks the application to quit, unless the core asks for time and quits by itself, or
   * another program has stopped the shutdown before.
   */
  shutDown({ stopped = false } = {}): void {
    if (!announce('shutdown').defaultPrevented && !stopped) setImmediate(() => app.quit());
  },
  /** Logging off from Windows: the windows are told, and then not another line of the core runs. */
  endSession(): void {
    for (const window of BrowserWindow.getAllWindows())
      window.emit('session-end', new ShellEvent());
    process.kill(process.pid, 'SIGKILL');
  },
};
