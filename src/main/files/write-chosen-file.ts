import { randomUUID } from 'node:crypto';
import { dirname, join } from 'node:path';
import { TWO_SECONDS } from './retry-while-busy';
import { writeFileAtomically } from './write-file-atomically';

/**
 * Saves where the user has pointed. The folder is theirs, and so is a "name.tmp" in it: the content
 * waits under a name that nothing else has, and that fits however long the chosen one is.
 */
export async function writeChosenFile(path: string, content: string | Uint8Array): Promise<void> {
  const temporaryPath = join(dirname(path), `.quorvel-${randomUUID()}.tmp`);
  await writeFileAtomically(path, content, { temporaryPath, patience: TWO_SECONDS });
}
