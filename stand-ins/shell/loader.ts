import { register } from 'node:module';
import { readSettings } from './settings';

/**
 * Loaded with `node --import` ahead of the application: whoever asks for `electron` gets the
 * stand-in that lies beside this file.
 */
const standIn = new URL('./index.js', import.meta.url).href;

const hook = `export async function resolve(specifier, context, next) {
  return specifier === 'electron'
    ? { url: ${JSON.stringify(standIn)}, shortCircuit: true }
    : next(specifier, context);
}`;
register(`data:text/javascript,${encodeURIComponent(hook)}`);

// Before any module of the application looks at it.
const { platform } = readSettings(process.env, process.argv);
Object.defineProperty(process, 'platform', { value: platform });
