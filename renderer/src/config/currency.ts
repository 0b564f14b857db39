import { readSettings } from './settingsStorage.ts';

/** Offered as the default display currency, in this order. */
export const DEFAULT_CURRENCY_OPTIONS: readonly string[] =
  'USD CNY EUR GBP JPY HKD SGD AUD CAD CHF KRW INR TWD BRL IDR VND THB MYR'.split(' ');

export function localeCurrency(language = 'zh'): string {
  return language.toLowerCase().startsWith('zh') ? 'CNY' : 'USD';
}

/** The chosen display currency, else the one of the stored language. */
export function getDefaultCurrency(): string {
  const { currency, language } = readSettings();
  if (typeof currency === 'string' && currency) return currency;
  return localeCurrency(typeof language === 'string' && language ? language : undefined);
}
