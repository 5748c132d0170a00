import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { readTextIfThere } from '../files/read-text-if-there';
import { DeviceIdFile } from './device-id-file';

const scanner = vi.hoisted(() => ({ holdsForTries: 0 }));
vi.mock('node:fs', async (load) => {
  const { scanned } = await import('../files/testing/scanner');
  return scanned(await load(), scanner);
});
vi.mock('../files/read-text-if-there', { spy: true });

function makeFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'quorvel-device-'));
  onTestFinished(() => {
    scanner.holdsForTries = 0;
    rmSync(folder, { recursive: true });
  });
  return folder;
}

test('an installation keeps its first id when a scanner holds new files for half a second', () => {
  const path = join(makeFolder(), 'device-id');
  scanner.holdsForTries = 5;
  const id = new DeviceIdFile(path, 'win32').id();
  expect(new DeviceIdFile(path, 'win32').id()).toBe(id);
});

test.each([
  { heldForReads: 2, isKnownAtOnce: true },
  { heldForReads: 4, isKnownAtOnce: false },
])(
  'an installation keeps its id when a scanner holds the file for $heldForReads reads',
  ({ heldForReads, isKnownAtOnce }) => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    onTestFinished(() => log.mockRestore());
    const path = join(makeFolder(), 'device-id');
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
