import type { ExchangeRate } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { listRecords } from '../records.ts';
import { invalid } from '../router.ts';
import { ratesPerDollar, systemRate } from '../sample/rates.ts';

export type Rates = {
  /** Of one unit of a currency in another, in a month. */
  factor: (from: string, to: string, month: string) => number;
  listed: (codes: readonly string[], month: string) => ExchangeRate[];
};

/** The rates in force: the user's where there is one. Months to come have the rates of the current one. */
export async function loadRates(queries: Queries, today: string): Promise<Rates> {
  const overrides = new Map((await listRecords(queries, 'exchange')).map(record => [record.id, record.data.rates]));
  const rate = (currency: string, month: string) => {
    if (!Object.hasOwn(ratesPerDollar, currency)) throw invalid(`Unknown currency "${currency}"`);
    const known = month > today.slice(0, 7) ? today.slice(0, 7) : month;
    return overrides.get(known)?.[currency] ?? systemRate(currency, known);
  };
  return {
    factor: (from, to, month) => (from === to ? 1 : rate(to, month) / rate(from, month)),
    listed: (codes, month) =>
      [...new Set(codes)].map(currencyCode => ({ currencyCode, rate: rate(currencyCode, month) })),
  };
}
