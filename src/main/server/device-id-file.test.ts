import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { readTextIfThere } from '../files/read-text-if-there';
import { DeviceIdFile } from './device-id-file';

vi.mock('../files/read-text-if-there', { spy: true });

test.each([
  { heldForReads: 2, isKnownAtOnce: true },
  { heldForReads: 4, isKnownAtOnce: false },
])(
  'an installation keeps its id when a scanner holds the file for $heldForReads reads',
  ({ heldForReads, isKnownAtOnce }) => {
    const folder = mkdtempSync(join(tmpdir(), 'quorvel-device-'));
    const log = vi.spyOn(console, 'error').mockReturnValue();
    onTestFinished(() => {
      log.mockRestore();
      rmSync(folder, { recursive: true });
    });
    const path = join(folder, 'device-id');
    const id = new DeviceIdFile(path, 'win32').id();
    for (let read = 0; read < heldForReads; read++) {
      vi.mocked(readTextIfThere).mockImplementationOnce(() => {
        throw Object.assign(new Error('in use'), { code: 'EBUSY' });
      });
    }

    const nextRun = new DeviceIdFile(path, 'win32');

    expect(nextRun.id() === id).toBe(isKnownAtOnce);
    expect([nextRun.id(), readFileSync(path, 'utf8')]).toEqual([id, id]);
  },
);
