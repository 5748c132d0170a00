import { release } from 'node:os';
import type { BrowserWindow } from 'electron';
import { WINDOWS_FULL_PROTECTION_BUILD } from '#shared/privacy/privacy-status';
import { scrubConsoleMessage, scrubSourceLocation } from '#shared/reports/console-report';
import { reportError, reportException } from '../reports/report-error';

/** The page's sound check speaks to the core's log; its lines hold times and nothing else. */
const SOUND_CHECK_LINE = /^\[SoundCheck\] [a-z-]+ at=\d+( listeningMs=\d+)?$/;

/** Reports what goes wrong in a window that nobody looks at twice during an interview. */
export function attachFloatingDiagnostics(window: BrowserWindow): void {
  const page = window.webContents;
  const context = { window: 'floating' };

  page.on('console-message', ({ level, message, lineNumber, sourceId }) => {
    if (SOUND_CHECK_LINE.test(message)) {
      console.info(message);
      return;
    }
    if (level !== 'error') return;
    reportError({
      kind: 'renderer_console',
      message: scrubConsoleMessage(message),
      context: { ...context, line: lineNumber, sourceId: scrubSourceLocation(sourceId) },
    });
  });
  page.on('did-fail-load', (_event, code, description, validatedURL, isMainFrame) => {
    if (!isMainFrame) return;
    reportError({
      kind: 'renderer_load_failed',
      message: `did-fail-load code=${code} desc=${description}`,
      context: { ...context, validatedURL: scrubSourceLocation(validatedURL) },
    });
  });
  page.on('preload-error', (_event, preloadPath, error) => {
    reportException('preload_error', error, {
      ...context,
      preloadPath: scrubSourceLocation(preloadPath),
    });
  });
  page.on('render-process-gone', (_event, { reason, exitCode }) => {
    if (reason === 'clean-exit') return;
    reportError({
      kind: 'renderer_crashed',
      message: `render-process-gone reason=${reason} exitCode=${exitCode}`,
      context,
    });
  });
  page.on('did-finish-load', () => {
    reportError({
      kind: 'renderer_console',
      message: '[diag] floating did-finish-load',
      context: {
        ...context,
        url: scrubSourceLocation(page.getURL()),
        note: 'diagnostic heartbeat: the entry code of the page reached its load event',
      },
    });
  });
}

let protectionChecked = false;

/** Once per run: on older Windows viewers of a shared screen see a black box in the window's place. */
export function warnIfContentProtectionDegraded(): void {
  if (protectionChecked) return;
  protectionChecked = true;
  const { platform } = process;
  const message = degradedProtection(platform, release());
  if (!message) return;
  console.warn(`[Floating] ${message}`);
  const context = { platform, release: release() };
  reportError({ kind: 'content_protection_degraded', message, context });
}

export function degradedProtection(platform: string, osRelease: string): string | undefined {
  if (platform !== 'win32') return undefined;
  const build = Number.parseInt(osRelease.split('.')[2] ?? '', 10) || 0;
  if (build >= WINDOWS_FULL_PROTECTION_BUILD) return undefined;
  return `Windows build ${build} < ${WINDOWS_FULL_PROTECTION_BUILD}:悬浮窗防捕获降级为黑色矩形(WDA_MONITOR),屏幕共享时面试官会看到一块黑框`;
}
