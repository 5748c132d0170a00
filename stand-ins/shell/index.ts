import { join } from 'node:path';
import { app } from './app';
import { control } from './control';
import { controls } from './controls';
import { settings } from './run';

/**
 * Stands in for the desktop shell's module where the shell itself can't be had. Importing it is
 * what makes this process the application's core, so this is the one file that begins something.
 */

export * from './electron';
export * as default from './electron';

/** Long enough for an orderly quit; nobody is there to answer its questions any more. */
const QUIT_WITHOUT_LAUNCHER_MS = 8000;

Object.defineProperty(process, 'resourcesPath', { value: join(settings.appDir, 'resources') });

// The application lives until it quits, whether or not anything is under way.
setInterval(() => {}, 2 ** 30);
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => app.quit());
// A launcher that dies takes its ends of the pipes along, and nobody is there to read the rest.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
// No event tells of one that died while these modules were loading.
if (process.send && !process.connected) process.exit(1);
process.on('disconnect', () => {
  app.quit();
  setTimeout(() => app.exit(1), QUIT_WITHOUT_LAUNCHER_MS);
});
control.answerWith(controls);
setImmediate(() => app.start());
