import { expect, test } from 'vitest';
import { Sealer, type SystemEncryption } from './sealer';

/** A system whose encryption belongs to one machine. */
function machine(name: string, facts: { backend?: string; available?: boolean } = {}) {
  return {
    getSelectedStorageBackend: () => facts.backend ?? 'gnome_libsecret',
    isAsyncEncryptionAvailable: async () => facts.available ?? true,
    encryptStringAsync: async (text: string) =>
      Buffer.from([...`${name}:${text}`].reverse().join('')),
    decryptStringAsync: async (bytes: Buffer) => {
      const text = [...bytes.toString()].reverse().join('');
      if (!text.startsWith(`${name}:`)) throw new Error('Error while decrypting the ciphertext');
      return { result: text.slice(name.length + 1), shouldReEncrypt: false };
    },
  } as SystemEncryption;
}

test('a sealed secret opens on its own machine only', async () => {
  const home = new Sealer(machine('home'), 'darwin');
  const sealed = (await home.seal('eyJ.token')) ?? '';
  expect(sealed).toMatch(/^sealed:v1:[\w+/=]+$/);
  expect(await home.open(sealed)).toBe('eyJ.token');
  expect(await new Sealer(machine('office'), 'darwin').open(sealed)).toBeUndefined();
  expect(await home.open('eyJ.token')).toBeUndefined();
});

test.each([
  ['linux', { backend: 'basic_text' }, false],
  ['linux', { backend: 'kwallet6' }, true],
  ['darwin', { available: false }, false],
  ['win32', {}, true],
])('on %s with %j there is encryption: %s', async (platform, facts, works) => {
  const sealer = new Sealer(machine('home', facts), platform);
  expect((await sealer.seal('eyJ.token')) !== undefined).toBe(works);
});
