/*
 * Tests the certificate authority through real HTTPS requests, and its creation by several callers
 * at once.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { get } from 'node:https';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openAuthority } from './authority';
import { startServer } from './server';

test('whoever trusts the authority trusts the server, and nobody else does', async () => {
  const server = await startServer({ tls: true });
  const ca = await readFile(server.caCertificate.path);
  const ask = (host: string, options: object) =>
    new Promise((resolve) => {
      // A failed connection resolves with its error code, so a test can compare it like a status.
      // The unread body is drained to let the connection finish.
      get(`${server.url.replace('127.0.0.1', host)}/auth/providers`, options, (reply) => {
        resolve(reply.resume().statusCode);
      }).on('error', (error: NodeJS.ErrnoException) => resolve(error.code));
    });

  expect(await ask('127.0.0.1', { ca })).toBe(200);
  // Family 4 is forced because localhost may also resolve to ::1, while the server's address is
  // 127.0.0.1.
  expect(await ask('localhost', { ca, family: 4 })).toBe(200);
  expect(await ask('127.0.0.1', {})).toBe('SELF_SIGNED_CERT_IN_CHAIN');
  await server.close();
});

test('first starts at the same moment agree on one authority', async () => {
  const home = await mkdtemp(join(tmpdir(), 'authority-'));
  // The folder must not exist yet, or none of the six calls would have to create it.
  const folder = join(home, 'kept');
  const opened = await Promise.all(Array.from({ length: 6 }, () => openAuthority(folder)));
  expect(new Set(opened.map(({ spkiHash }) => spkiHash)).size).toBe(1);
  expect(new Set(opened.map(({ tokenKey }) => tokenKey.toString('hex'))).size).toBe(1);
  // Drafts are made beside the folder, so one left behind by a losing call would show up here.
  expect(await readdir(home)).toEqual(['kept']);
  await rm(home, { recursive: true });
});
