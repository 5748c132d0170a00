import { EventEmitter } from 'node:events';
import type { BrowserWindow } from 'electron';
import { expect, test, vi } from 'vitest';
import { attachFloatingDiagnostics, degradedProtection } from './floating-diagnostics';

const reported = vi.hoisted(() => [] as { kind: string; message: string }[]);
vi.mock('../reports/report-error', () => ({
  reportError: (report: { kind: string; message: string }) => reported.push(report),
}));

test('failures of the page are reported, without what people said in it', () => {
  const log = vi.spyOn(console, 'info').mockReturnValue();
  const page = new EventEmitter();
  attachFloatingDiagnostics({ webContents: page } as unknown as BrowserWindow);
  const writes = (level: string, message: string) =>
    page.emit('console-message', { level, message, lineNumber: 7, sourceId: '' });

  writes('error', '[SoundCheck] heard-nothing at=1200');
  writes('warning', 'slow');
  writes('error', 'No answer to "为什么离职"');
  page.emit('did-fail-load', {}, -6, 'ERR_FILE_NOT_FOUND', 'file:///x', true);
  page.emit('did-fail-load', {}, -3, 'ERR_ABORTED', 'https://x/', false);
  page.emit('render-process-gone', {}, { reason: 'clean-exit', exitCode: 0 });
  page.emit('render-process-gone', {}, { reason: 'oom', exitCode: 5 });

  expect(reported.map(({ kind, message }) => [kind, message])).toEqual([
    ['renderer_console', 'No answer to "…"'],
    ['renderer_load_failed', 'did-fail-load code=-6 desc=ERR_FILE_NOT_FOUND'],
    ['renderer_crashed', 'render-process-gone reason=oom exitCode=5'],
  ]);
  expect(log.mock.calls).toEqual([['[SoundCheck] heard-nothing at=1200']]);
});

test.each([
  ['win32', '10.0.18363', true],
  ['win32', '10.0.19041', false],
  ['darwin', '24.1.0', false],
])('on %s %s viewers of a shared screen see a black box: %s', (platform, release, seen) => {
  expect(degradedProtection(platform, release) !== undefined).toBe(seen);
});
