import { randomFrom } from './random.ts';

/** All rates are told in it: one unit of it is always worth 1. */
export const baseCurrency = 'USD';

/** What one US dollar buys, around which the monthly rates move. */
export const ratesPerDollar: Record<string, number> = {
  USD: 1,
  CNY: 7.18,
  EUR: 0.91,
  GBP: 0.78,
  JPY: 149,
  HKD: 7.8,
  SGD: 1.32,
  AUD: 1.52,
  CAD: 1.37,
  CHF: 0.87,
  KRW: 1365,
  INR: 84.2,
  TWD: 32.1,
  BRL: 5.6,
  IDR: 15_900,
  VND: 25_200,
  THB: 34.6,
  MYR: 4.42,
};

export const currencies = Object.keys(ratesPerDollar);

/** The rate of a month: within three percent of the usual one, and always the same. */
export function systemRate(currency: string, month: string): number {
  const usual = ratesPerDollar[currency]!;
  if (currency === baseCurrency) return usual;
  const rate = usual * (0.97 + randomFrom(`${currency} ${month}`)() * 0.06);
  return Number(rate.toPrecision(6));
}
