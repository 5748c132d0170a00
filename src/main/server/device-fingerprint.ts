import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { loadDeviceFingerprint } from '#shared/api/device-fingerprint';
import { writeFileAtomicallySync } from '../files/write-file-atomically';

let known: string | undefined;

/** The id of this installation, the same from its first start on. */
export function getDeviceFingerprint(): string {
  known ??= loadDeviceFingerprint(storedBeside(app.getPath('userData')), randomBytes);
  return known;
}

function storedBeside(userDataDir: string) {
  const path = join(userDataDir, 'device-id');
  return {
    read: () => readFileSync(path, 'utf8'),
    write: (fingerprint: string) => {
      writeFileAtomicallySync(path, fingerprint, { mode: 0o600 });
    },
  };
}
