import { keysWithPrefix, type PageStorage } from '#shared/page-storage';

/** Launch page and practice set-up remember what each user chose last; the user's id follows. */
const PREFIXES = ['quorvel:last-interview-config:user:', 'quorvel:last-practice-config:user:'];

/** From when the configuration was kept once for everybody. */
const LEGACY_LAST_CONFIG_KEY = 'quorvel:last-interview-config';

export function removeLegacyLastConfig(storage: PageStorage): void {
  storage.removeItem(LEGACY_LAST_CONFIG_KEY);
}

/** Résumé, company and job of the people who used this computer: gone once they sign out. */
export function clearAllLastConfigs(storage: PageStorage): void {
  for (const key of PREFIXES.flatMap((prefix) => keysWithPrefix(storage, prefix))) {
    storage.removeItem(key);
  }
  removeLegacyLastConfig(storage);
}
