import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { isPrivate } from './testing/is-private';
import { writeChosenFile } from './write-chosen-file';
import { writeFileAtomically, writeFileAtomicallySync } from './write-file-atomically';

/**
 * The power goes with every rename, and what was not flushed before it is lost. A virus scanner may
 * refuse some renames.
 */
const disk = vi.hoisted(() => ({ isFlushed: false, refusals: 0 }));

vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>();
  return {
    ...fs,
    fsyncSync(file: number) {
      fs.fsyncSync(file);
      disk.isFlushed = true;
    },
    renameSync(from: string, to: string) {
      if (disk.refusals-- > 0) throw Object.assign(new Error('EBUSY'), { code: 'EBUSY' });
      if (!disk.isFlushed) fs.truncateSync(from);
      disk.isFlushed = false;
      fs.renameSync(from, to);
    },
  };
});
vi.mock('node:fs/promises', async (load) => {
  const fs = await load<typeof import('node:fs/promises')>();
  const { renameSync } = await import('node:fs');
  return {
    ...fs,
    async open(...how: Parameters<typeof fs.open>) {
      const file = await fs.open(...how);
      const flush = file.sync.bind(file);
      file.sync = async () => {
        await flush();
        disk.isFlushed = true;
      };
      return file;
    },
    rename: async (from: string, to: string) => renameSync(from, to),
  };
});

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'atomic-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

test.each([
  ['waiting', writeFileAtomically],
  [
    'blocking',
    async (...args: Parameters<typeof writeFileAtomicallySync>) => writeFileAtomicallySync(...args),
  ],
])(
  'the %s form replaces a file, also when the power goes, and keeps it private',
  async (_form, write) => {
    const folder = newFolder();
    const path = join(folder, 'inner', 'secret.json');
    // A crash left its half-written file behind, readable for everybody.
    mkdirSync(join(folder, 'inner'));
    writeFileSync(`${path}.tmp`, 'half', { mode: 0o644 });

    expect(await write(path, 'old', { mode: 0o600 })).toBe(1);
    await write(path, 'new', { mode: 0o600 });

    expect(readFileSync(path, 'utf8')).toBe('new');
    expect(isPrivate(path)).toBe(true);
    expect(readdirSync(join(folder, 'inner'))).toEqual(['secret.json']);

    // A folder can't be replaced by a file: the write fails and leaves nothing of its own.
    const taken = join(folder, 'taken');
    mkdirSync(join(taken, 'by something'), { recursive: true });
    await expect(write(taken, 'text')).rejects.toThrow();
    expect(readdirSync(folder).sort()).toEqual(['inner', 'taken']);
  },
);

test('where the user has pointed, a scanner that takes half a second costs no file', async () => {
  const onWindows = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  onTestFinished(() => onWindows.mockRestore());
  const folder = newFolder();
  disk.refusals = 5;
  await writeChosenFile(join(folder, '面试.json'), '[]');
  expect(readdirSync(folder)).toEqual(['面试.json']);
});
