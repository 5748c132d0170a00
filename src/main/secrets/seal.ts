import { safeStorage } from 'electron';
import * as v from 'valibot';
import { answer } from '../bridge/answer';
import { Sealer } from './sealer';

/**
 * Lets pages keep their secrets on disk without writing them down in the clear. A page that gets
 * no answer keeps them in memory.
 */
export function registerSecretIPC(): void {
  const sealer = new Sealer(safeStorage, process.platform);
  answer('secret:seal', {
    read: [v.string()],
    unreadable: undefined,
    reply: (secret) => sealer.seal(secret),
  });
  answer('secret:open', {
    read: [v.string()],
    unreadable: undefined,
    reply: (sealed) => sealer.open(sealed),
  });
}
