/*
 * Hands the current preferences record to whoever asks for `prefs:read`.
 */
import { answer } from '../ipc/answer';
import { getPrefs } from './prefs-bridge';

export function registerPrefsIPC(): void {
  answer('prefs:read', () => getPrefs());
}
