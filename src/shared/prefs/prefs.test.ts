import { expect, test } from 'vitest';
import { defaultPrefsFor, mergePrefsPatch, type PrefsPatch } from './prefs';

test('a change keeps what earlier ones did in the same sections', () => {
  const earlier: PrefsPatch = {
    shortcuts: { markQuestion: 'Alt+Q' },
    appearance: { appTheme: 'light' },
    interview: { preflightCheck: false },
    screenshot: { cooldownMs: 5000 },
    app: { keepInTray: false },
    audio: { inputLabel: 'USB' },
    autoUpdate: { policy: 'off' },
    reminders: { enabled: false },
  };
  const later: PrefsPatch = {
    shortcuts: { toggleFloating: 'Alt+F' },
    appearance: { fontSize: 16 },
    interview: { practiceDefaultTyping: true },
    screenshot: { countdownMs: 0 },
    app: { mainAlwaysOnTop: true },
    audio: { outputLabel: 'TV' },
    autoUpdate: { skippedVersion: '2.0.0' },
    reminders: { macNotification: false },
  };
  const changed = mergePrefsPatch(defaultPrefsFor('darwin'), earlier, 'darwin');
  const prefs = mergePrefsPatch(changed, later, 'darwin');
  expect(prefs).toMatchObject(earlier);
  expect(prefs).toMatchObject(later);
});
