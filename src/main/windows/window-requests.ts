import { app } from 'electron';
import { answer } from '../ipc/answer';

/** What pages ask of the application and its windows in general. */
export function registerWindowIPC(): void {
  answer('app:version', () => app.getVersion() || 'unknown');
}
