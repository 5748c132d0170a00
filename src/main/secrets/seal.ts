import { safeStorage } from 'electron';
import { answer } from '../bridge/answer';
import { Sealer } from './sealer';

/**
 * Lets pages keep their secrets on disk without writing them down in the clear. A page that gets
 * no answer keeps them in memory.
 */
export function registerSecretIPC(): void {
  const sealer = new Sealer(safeStorage, process.platform);
  answer('secret:seal', (_event, secret) => sealer.seal(secret));
  answer('secret:open', (_event, sealed) => sealer.open(sealed));
}
