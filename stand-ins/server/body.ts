import * as v from 'valibot';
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

/** A whole body by its schema. */
export function read<T>(schema: v.GenericSchema<unknown, T>, body: unknown): T {
  const result = v.safeParse(schema, body);
  if (result.success) return result.output;
  const [issue] = result.issues;
  throw new Refusal(400, `${v.getDotPath(issue) ?? 'body'}: ${issue.message}`);
}

/** A file among the fields of a form. */
export class Upload {
  constructor(
    readonly fileName: string,
    readonly type: string,
    readonly bytes: Buffer,
  ) {}
}

export function upload(body: unknown, name: string): Upload {
  const value = record(body)[name];
  if (value instanceof Upload) return value;
  throw new Refusal(400, `${name} must be a file`);
}
