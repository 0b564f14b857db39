/*
 * Keeps language, theme and default currency in React state and shares them with the components
 * below. The first values come from the resolvers at the mount; after that each setter checks its
 * input, writes its one setting to storage and then updates the state. Language and theme are also
 * applied outside React, to i18n and to the document.
 */
import { createContext, useCallback, useContext, useMemo, useState, type ReactNode } from 'react';
import { engineLanguage, setUserLanguage } from '#page/api/UserService.ts';
import { getDefaultCurrency } from '#page/config/currency.ts';
import { i18n, isSupportedLocale, LOCALES, resolveInitialLanguage, type LocaleCode } from '#page/config/i18n.ts';
import { writeSettings } from '#page/config/settingsStorage.ts';
import {
  applyThemeToDocument,
  isSupportedTheme,
  resolveInitialTheme,
  THEMES,
  type ThemeId,
} from '#page/config/theme.ts';

export interface SettingsContextValue {
  language: LocaleCode;
  locales: typeof LOCALES;
  setLanguage: (code: string) => void;
  theme: ThemeId;
  themes: typeof THEMES;
  setTheme: (id: string) => void;
  /** The default display currency; never empty. */
  currency: string;
  setCurrency: (code: string) => void;
}

export const SettingsContext = createContext<SettingsContextValue | null>(null);

export function SettingsProvider({ children }: { children: ReactNode }) {
  const [language, changeLanguage] = useState(resolveInitialLanguage);
  const [theme, changeTheme] = useState(resolveInitialTheme);
  const [currency, changeCurrency] = useState(getDefaultCurrency);

  // Unsupported codes are dropped without a word, so the stored language stays usable at the next
  // start.
  const setLanguage = useCallback((code: string) => {
    if (!isSupportedLocale(code)) return;
    // The engine needs it for its mails to the user. If it can't be reached now, it is told at the next sign-in.
    if (engineLanguage(code) !== engineLanguage(i18n.language)) setUserLanguage(code).catch(() => undefined);
    void i18n.changeLanguage(code);
    writeSettings({ language: code });
    changeLanguage(code);
  }, []);

  const setTheme = useCallback((id: string) => {
    if (!isSupportedTheme(id)) return;
    applyThemeToDocument(id);
    writeSettings({ theme: id });
    changeTheme(id);
  }, []);

  const setCurrency = useCallback((code: string) => {
    // An empty code would break the promise that the currency is never empty; other codes are
    // taken as they come.
    if (!code) return;
    writeSettings({ currency: code });
    changeCurrency(code);
  }, []);

  // The setters keep their identity, so the value changes just with one of the three settings.
  const value = useMemo(
    () => ({ language, locales: LOCALES, setLanguage, theme, themes: THEMES, setTheme, currency, setCurrency }),
    [language, setLanguage, theme, setTheme, currency, setCurrency],
  );
  return <SettingsContext value={value}>{children}</SettingsContext>;
}

export function useSettings(): SettingsContextValue {
  const value = useContext(SettingsContext);
  if (!value) throw new Error('useSettings must be used within SettingsProvider');
  return value;
}
