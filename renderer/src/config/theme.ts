/*
 * Reads the theme from the stored settings, falls back to dark, and sets it as data-theme on the
 * root element.
 */
import { readSettings } from './settingsStorage.ts';

export type ThemeId = 'dark' | 'light';

export const THEMES: readonly { id: ThemeId; labelKey: string }[] = [
  { id: 'dark', labelKey: 'settings:theme.mode.dark' },
  { id: 'light', labelKey: 'settings:theme.mode.light' },
];

export const DEFAULT_THEME: ThemeId = 'dark';

/**
 * Accepts unknown because readSettings hands out fields unchecked; a stored 'blue' gives false and
 * so the default.
 */
export function isSupportedTheme(id: unknown): id is ThemeId {
  return THEMES.some(theme => theme.id === id);
}

export function resolveInitialTheme(): ThemeId {
  const { theme } = readSettings();
  return isSupportedTheme(theme) ? theme : DEFAULT_THEME;
}

export function applyThemeToDocument(id: ThemeId): void {
  document.documentElement.setAttribute('data-theme', id);
}

export function bootstrapThemeFromStorage(): void {
  applyThemeToDocument(resolveInitialTheme());
}
