import module, { register, syncBuiltinESMExports } from 'node:module';
import os from 'node:os';
import { readSettings } from './settings';

/**
 * Loaded with `node --import` ahead of the application: whoever asks for `electron` gets the
 * stand-in that lies beside this file.
 */
const standIn = new URL('./index.js', import.meta.url).href;

const hook = `data:text/javascript,${encodeURIComponent(`
  export const resolve = (specifier, context, next) => specifier === 'electron'
    ? { url: ${JSON.stringify(standIn)}, shortCircuit: true }
    : next(specifier, context);
`)}`;
// Newer runtimes warn of `register`, and Node 20 lacks what follows it.
const { registerHooks } = module as { registerHooks?(hooks: object): void };
if (registerHooks) registerHooks(await import(hook));
else register(hook);

/** A system that is played is a recent one, which lacks nothing. */
const RELEASES: Partial<Record<NodeJS.Platform, string>> = {
  darwin: '24.6.0',
  win32: '10.0.26100',
};

// Before any module of the application looks at it.
const { platform } = readSettings(process.env, process.argv);
if (platform !== process.platform) {
  const release = RELEASES[platform] ?? os.release();
  Object.defineProperty(process, 'platform', { value: platform });
  Object.assign(os, { release: () => release });
  syncBuiltinESMExports();
}
