/*
 * Checks the settings provider and the language setup against real local storage and a fake host
 * whose engine refuses each request. The tables cover what is read at the start and what a change
 * of language stores, shows and sends; the last two tests ask i18n and the currency default
 * directly, without a provider.
 */
import { act, render, waitFor } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { getDefaultCurrency } from '#page/config/currency.ts';
import { i18n } from '#page/config/i18n.ts';
import { readSettings, SETTINGS_KEY } from '#page/config/settingsStorage.ts';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { SettingsProvider, type SettingsContextValue, useSettings } from './SettingsContext.tsx';

/**
 * The text must be stored before the render, because the provider reads it at its first one. The
 * reader component puts the context value into the variable at each render, so settings() gives
 * the latest one, also after a change.
 */
function openSettings(stored: string) {
  localStorage.setItem(SETTINGS_KEY, stored);
  const host = fakeBridge({ 'api.request': () => Promise.reject(new Error('No engine')) });
  window.qan = host.qan;
  let settings!: SettingsContextValue;
  const Reader = () => {
    settings = useSettings();
    return null;
  };
  render(
    <SettingsProvider>
      <Reader />
    </SettingsProvider>,
  );
  return { host, settings: () => settings };
}
beforeEach(() => i18n.changeLanguage('zh'));

// Each value falls back by itself: "blue" becomes dark while "fr" stays, and the missing currency
// follows the language to USD. A stored EUR wins over the language.
test.each([
  { stored: 'no JSON', language: 'zh', theme: 'dark', currency: 'CNY' },
  { stored: '[]', language: 'zh', theme: 'dark', currency: 'CNY' },
  { stored: '{"language":"fr","theme":"blue"}', language: 'fr', theme: 'dark', currency: 'USD' },
  { stored: '{"language":"zh-tw","theme":"light","currency":"EUR"}', language: 'zh', theme: 'light', currency: 'EUR' },
])('$stored starts in $language, $theme, $currency', ({ stored, ...expected }) => {
  expect(openSettings(stored).settings()).toMatchObject(expected);
});

// The engine hears of a change when its own name for the language changes: zh-TW counts as "en"
// there, so zh to zh-TW sends "en", but en to fr sends nothing. The unsupported "xx" changes
// nothing at all.
test.each([
  { from: 'zh', to: 'zh-TW', tells: ['en'] },
  { from: 'zh-TW', to: 'zh', tells: ['zh'] },
  { from: 'en', to: 'fr', tells: [] },
  { from: 'en', to: 'xx', tells: [], stays: true },
])('from $from to $to tells the engine $tells', async ({ from, to, tells, stays }) => {
  // setLanguage compares with the language i18n runs in, so that must match the stored one first.
  await i18n.changeLanguage(from);
  const { host, settings } = openSettings(JSON.stringify({ language: from, theme: 'light' }));
  await act(async () => settings().setLanguage(to));
  const told = host.calls.map(([, request]) => (request as { body: { language: string } }).body.language);
  expect(told).toEqual(tells);
  const language = stays ? from : to;
  expect(readSettings()).toEqual({ language, theme: 'light' });
  await waitFor(() => expect([i18n.language, document.documentElement.lang]).toEqual([language, language]));
});

test('a missing text falls back along the language’s chain, never from another language to Chinese', async () => {
  i18n.addResource('zh', 'home', 'onlyChinese', '只有中文');
  i18n.addResource('en', 'home', 'onlyEnglish', 'English alone');
  const read = async (language: string) => {
    await i18n.changeLanguage(language);
    return [i18n.t('home:onlyChinese', '?'), i18n.t('home:onlyEnglish', '?'), i18n.t('home:action.cancel')];
  };
  expect(await read('zh-TW')).toEqual(['只有中文', 'English alone', '取消']);
  expect(await read('ja')).toEqual(['?', 'English alone', 'キャンセル']);
});

// i18n runs in Chinese here, so USD shows that the stored "en" counts.
test('without a chosen currency it follows the stored language', () => {
  localStorage.setItem(SETTINGS_KEY, '{"language":"en"}');
  expect(getDefaultCurrency()).toBe('USD');
});
