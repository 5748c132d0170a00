import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { WebSocketServer } from 'ws';
import type { Clock } from '#shared/time/clock';
import { Upload } from './body';
import type { Pieces, Reply } from './replies';
import type { StreamTrouble } from './steering';

/** Chunks that follow each other at once may be read as one, or be lost with a cut connection. */
const APART_MS = 10;

/** The body as it came; fails when the client goes away before it is complete. */
export async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks);
}

/** JSON as its value, a form as the record of its fields, anything else as its bytes. */
export async function decodeBody(raw: Buffer, type = ''): Promise<unknown> {
  if (raw.length === 0) return undefined;
  try {
    if (type.startsWith('application/json')) return JSON.parse(raw.toString());
    if (type.startsWith('multipart/form-data')) return await decodeForm(raw, type);
  } catch {
    // The endpoint refuses it, as it does every body that is no record.
  }
  return raw;
}

/** A name that comes several times has the list of its values. */
async function decodeForm(raw: Buffer, type: string): Promise<Record<string, unknown>> {
  const headers = { 'Content-Type': type };
  const form = await new Response(new Uint8Array(raw), { headers }).formData();
  const fields: Record<string, unknown> = {};
  for (const name of new Set(form.keys())) {
    const values = await Promise.all(
      form.getAll(name).map(async (value) => {
        if (typeof value === 'string') return value;
        return new Upload(value.name, value.type, Buffer.from(await value.arrayBuffer()));
      }),
    );
    fields[name] = values.length === 1 ? values[0] : values;
  }
  return fields;
}

interface Line {
  response: ServerResponse;
  clock: Clock;
  trouble: StreamTrouble;
  cut(): void;
}

export async function send({ status, headers, body }: Reply, line: Line): Promise<void> {
  const { response } = line;
  switch (body.kind) {
    case 'whole':
      response.writeHead(status, { 'Content-Length': Buffer.byteLength(body.content), ...headers });
      response.end(body.content);
      return;
    case 'stream':
      response.writeHead(status, headers).flushHeaders();
      return stream(body.pieces, line);
    case 'socket': {
      const { socket } = response.req;
      // Whoever serves a socket answers its pings too, or a line could never seem dead.
      const options = { noServer: true, perMessageDeflate: false, autoPong: false };
      const sockets = new WebSocketServer(options);
      sockets.on('headers', (lines) => {
        for (const [name, value] of Object.entries(headers)) lines.push(`${name}: ${value}`);
      });
      response.detachSocket(socket);
      sockets.handleUpgrade(response.req, socket, Buffer.alloc(0), (accepted) => {
        // A broken frame closes the socket, which is all that its endpoint needs to hear.
        accepted.on('error', () => {});
        body.serve(accepted);
      });
    }
  }
}

async function stream(pieces: Pieces, { response, clock, trouble, cut }: Line): Promise<void> {
  const { everyMs, splitCharacters, breakOff } = trouble;
  const isHeard = (): boolean => !response.destroyed;
  const write = (bytes: Uint8Array) => new Promise((written) => response.write(bytes, written));
  const rest = (ms: number) =>
    new Promise<void>((resolve) => {
      const wake = (): void => {
        clock.clearTimeout(timer);
        response.off('close', wake);
        resolve();
      };
      const timer = clock.setTimeout(wake, ms);
      response.once('close', wake);
    });

  let sent = 0;
  for await (const piece of pieces) {
    if (!isHeard() || sent === breakOff?.after) break;
    if (typeof piece === 'object' && 'pauseMs' in piece) {
      if (everyMs === undefined) await rest(piece.pauseMs);
    } else {
      if (everyMs) await rest(everyMs);
      let bytes = Buffer.from(piece);
      // Only the later bytes of a character begin with the bits 10.
      const within = splitCharacters ? bytes.findIndex((byte) => byte >> 6 === 0b10) : -1;
      if (within > 0) {
        await write(bytes.subarray(0, within));
        await wait(APART_MS);
        bytes = bytes.subarray(within);
      }
      await write(bytes);
      sent += 1;
    }
    if (!isHeard() || sent === breakOff?.after) break;
  }

  if (breakOff?.by === 'silence') return;
  if (breakOff?.by === 'cut') await wait(APART_MS).then(cut);
  else response.end();
}
