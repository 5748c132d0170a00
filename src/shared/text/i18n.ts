import { createInstance, type i18n as TextInstance } from 'i18next';
import { CATALOGS, type TextKey } from '../locales/index';

export type { TextKey };

export const SUPPORTED_LOCALES = ['zh-CN', 'en'] as const;
export type Locale = (typeof SUPPORTED_LOCALES)[number];
const DEFAULT_LOCALE: Locale = 'zh-CN';

interface TextTree {
  readonly [name: string]: string | TextTree;
}

type TextValues = Readonly<Record<string, string | number>>;

export function resolveLocale(value: unknown): Locale {
  return SUPPORTED_LOCALES.find((locale) => locale === value) ?? DEFAULT_LOCALE;
}

export function createDesktopI18n(
  catalogs: Record<Locale, TextTree>,
  locale: Locale = DEFAULT_LOCALE,
): TextInstance {
  const instance = createInstance();
  void instance.init({
    // Label tables look their texts up while their modules load, so the first lookup can't wait.
    initAsync: false,
    lng: locale,
    fallbackLng: DEFAULT_LOCALE,
    supportedLngs: SUPPORTED_LOCALES,
    load: 'currentOnly',
    resources: {
      'zh-CN': { translation: catalogs['zh-CN'] },
      en: { translation: catalogs.en },
    },
    returnEmptyString: false,
    nsSeparator: false,
    interpolation: { escapeValue: false },
  });
  return instance;
}

/** The texts of this process: the core and every page window have their own. */
export const i18n = createDesktopI18n(CATALOGS);

export function t(key: TextKey, values: TextValues = {}): string {
  // Handed over as `replace`, a value named `count` is put in like any other and asks for no plural.
  return i18n.t(key, { replace: values });
}

/** Dormant: nobody can choose a language, so everything speaks the default one. */
export async function setLocale(value: unknown): Promise<Locale> {
  const locale = resolveLocale(value);
  if (locale !== i18n.language) await i18n.changeLanguage(locale);
  return locale;
}
