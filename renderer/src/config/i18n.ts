import i18next, { type BackendModule, type Resource } from 'i18next';
import { initReactI18next } from 'react-i18next';
import { readSettings } from './settingsStorage.ts';

export const LOCALES = [
  { code: 'zh', nativeLabel: '简体中文', englishLabel: 'Simplified Chinese' },
  { code: 'zh-TW', nativeLabel: '繁體中文', englishLabel: 'Traditional Chinese' },
  { code: 'en', nativeLabel: 'English', englishLabel: 'English' },
  { code: 'ja', nativeLabel: '日本語', englishLabel: 'Japanese' },
  { code: 'ko', nativeLabel: '한국어', englishLabel: 'Korean' },
  { code: 'es', nativeLabel: 'Español', englishLabel: 'Spanish' },
  { code: 'pt-BR', nativeLabel: 'Português', englishLabel: 'Portuguese (Brazil)' },
  { code: 'id', nativeLabel: 'Bahasa Indonesia', englishLabel: 'Indonesian' },
  { code: 'vi', nativeLabel: 'Tiếng Việt', englishLabel: 'Vietnamese' },
  { code: 'th', nativeLabel: 'ไทย', englishLabel: 'Thai' },
  { code: 'de', nativeLabel: 'Deutsch', englishLabel: 'German' },
  { code: 'fr', nativeLabel: 'Français', englishLabel: 'French' },
  { code: 'it', nativeLabel: 'Italiano', englishLabel: 'Italian' },
] as const;

export type LocaleCode = (typeof LOCALES)[number]['code'];

export const DEFAULT_LOCALE: LocaleCode = 'zh';
export const LOCALE_CODES: readonly LocaleCode[] = LOCALES.map(locale => locale.code);

export const NAMESPACES = [
  'common',
  'nav',
  'home',
  'pages',
  'account',
  'settings',
  'bills',
  'notification',
  'sync',
  'k8s',
  'sharing',
  'agent',
  'vt',
  'resource',
  'budget',
  'admin',
  'dashboard',
] as const;

export function isSupportedLocale(code: unknown): code is LocaleCode {
  return LOCALE_CODES.some(supported => supported === code);
}

export function resolveInitialLanguage(): LocaleCode {
  const { language } = readSettings();
  return isSupportedLocale(language) ? language : DEFAULT_LOCALE;
}

type Catalogue = Resource[string][string];

/** The languages that most people read and that all others fall back to. */
const localeModules = import.meta.glob<Catalogue>(['../locales/zh/*.json', '../locales/en/*.json'], {
  eager: true,
  import: 'default',
});

/** Every other language is part of the page too, but all of them together would hold up the first paint. */
const furtherLocales = import.meta.glob<Catalogue>(['../locales/*/*.json', '!../locales/{zh,en}/*.json'], {
  import: 'default',
});

const furtherCatalogues: BackendModule = {
  type: 'backend',
  init: () => {},
  read: (language, namespace, done) => {
    const load = furtherLocales[`../locales/${language}/${namespace}.json`];
    if (!load) done(null, {});
    else
      load().then(
        catalogue => done(null, catalogue),
        (error: Error) => done(error, null),
      );
  },
};

export function buildResources(modules = localeModules): Resource {
  const resources: Resource = {};
  for (const [path, catalogue] of Object.entries(modules)) {
    const [, language, namespace] = /\/locales\/([^/]+)\/([^/]+)\.json$/.exec(path) ?? [];
    if (!language || !NAMESPACES.some(known => known === namespace)) continue;
    (resources[language] ??= {})[namespace!] = catalogue;
  }
  return resources;
}

// The first rendering has all its texts.
await i18next
  .use(furtherCatalogues)
  .use(initReactI18next)
  .init({
    resources: buildResources(),
    partialBundledLanguages: true,
    lng: resolveInitialLanguage(),
    fallbackLng: code => (code?.startsWith('zh') ? ['zh', 'en'] : ['en']),
    ns: NAMESPACES,
    defaultNS: 'common',
    fallbackNS: 'common',
    interpolation: { escapeValue: false },
    returnNull: false,
    initAsync: false,
  });

// The style sheet chooses the fonts by the document's language.
const showLanguage = (language?: string) => {
  if (typeof document !== 'undefined') document.documentElement.lang = language || 'en';
};
showLanguage(i18next.language);
i18next.on('languageChanged', showLanguage);

export const i18n = i18next;
