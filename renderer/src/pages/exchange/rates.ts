import type { DatedRates, ExchangeRateEntry } from '#page/api/ExchangeService.ts';

const TREND_MONTHS = 12;

export const effectiveRate = ({ rate, userRate, overridden }: ExchangeRateEntry): number =>
  overridden ? userRate : rate;

export const rateIn = (list: DatedRates | undefined, currency: string): ExchangeRateEntry | undefined =>
  list?.rateList?.find(({ currencyCode }) => currencyCode === currency);

export interface RateWindow {
  /** The shown months, oldest first. */
  shown: DatedRates[];
  /** The list before the newest that is shown. */
  previous: DatedRates | undefined;
  /** A year that ends with the newest that is shown. */
  year: DatedRates[];
  /** Months between the newest list and the newest that is shown. */
  offset: number;
  maxOffset: number;
}

/** The part of all months that the table shows. `lists` stand oldest first. */
export function windowOf(lists: readonly DatedRates[], span: number, wantedOffset: number): RateWindow {
  const maxOffset = Math.max(0, lists.length - span);
  const offset = Math.min(wantedOffset, maxOffset);
  const end = lists.length - offset;
  return {
    shown: lists.slice(Math.max(0, end - span), end),
    previous: lists[end - 2],
    year: lists.slice(Math.max(0, end - TREND_MONTHS), end),
    offset,
    maxOffset,
  };
}

/** In percent, with its sign. */
export function changeText(current: ExchangeRateEntry | undefined, previous: ExchangeRateEntry | undefined): string {
  if (!current || !previous || !effectiveRate(previous)) return '—';
  const change = ((effectiveRate(current) - effectiveRate(previous)) / effectiveRate(previous)) * 100;
  const text = change.toFixed(2).replace(/^-0\.00$/, '0.00');
  return `${Number(text) > 0 ? '+' : ''}${text}%`;
}
