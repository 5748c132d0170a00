import { Refusal } from './routes';

/**
 * Reads members of a request body as strictly as a real server does, so that a client that leaves
 * one out or misspells it hears of it here first.
 */

export function record(body: unknown): Record<string, unknown> {
  if (typeof body === 'object' && body !== null && !Array.isArray(body)) {
    return body as Record<string, unknown>;
  }
  throw new Refusal(400, 'body must be a JSON object');
}

export function text(body: unknown, name: string): string {
  const value = record(body)[name];
  if (typeof value === 'string' && value !== '') return value;
  throw new Refusal(400, `${name} must be a non-empty text`);
}

export function optionalText(body: unknown, name: string): string | undefined {
  return record(body)[name] === undefined ? undefined : text(body, name);
}
