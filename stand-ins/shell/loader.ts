import Module, { register } from 'node:module';
import { fileURLToPath } from 'node:url';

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

const internals = Module as unknown as {
  _resolveFilename(request: string, ...rest: unknown[]): string;
};
const resolveFilename = internals._resolveFilename;
internals._resolveFilename = (request, ...rest) =>
  request === 'electron' ? fileURLToPath(standIn) : resolveFilename(request, ...rest);
