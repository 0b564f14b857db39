import type { ExchangeRate } from '#common/billRecords.ts';
import type { Queries } from '../database.ts';
import { listRecords } from '../records.ts';
import { invalid } from '../router.ts';
import { baseCurrency, ratesPerDollar, systemRate } from '../sample/rates.ts';

export type Rates = {
  /** Of one unit of a currency in another, in a month. */
  factor: (from: string, to: string, month: string) => number;
  listed: (codes: readonly string[], month: string) => ExchangeRate[];
};

/** The rates that users have set, by month. One that was once set for the base currency doesn't count. */
export async function ownRates(queries: Queries): Promise<Map<string, Record<string, number>>> {
  const months = await listRecords(queries, 'exchange');
  return new Map(
    months.map(({ id, data }) => {
      const { [baseCurrency]: _fixed, ...rates } = data.rates;
      return [id, rates];
    }),
  );
}

/** The rates in force: the user's where there is one. Months to come have the rates of the current one. */
export async function loadRates(queries: Queries, today: string): Promise<Rates> {
  const overrides = await ownRates(queries);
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
