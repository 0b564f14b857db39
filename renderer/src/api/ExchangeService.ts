import type { List } from '#common/billRecords.ts';
import { filled, read, write } from './engineCalls.ts';

export interface ExchangeRateEntry {
  currencyCode: string;
  /** The engine's: what one unit of the base currency buys. */
  rate: number;
  userRate: number;
  /** The user's rate is in force. */
  overridden: boolean;
}

export interface DatedRates {
  date: string;
  /** False on the newest. */
  isOld: boolean;
  rateList?: List<ExchangeRateEntry>;
}

export interface ExchangeSet {
  baseCode: string;
  byDate?: List<DatedRates>;
}

export interface RateHistory {
  /** A currency. */
  groupName: string;
  timestamps?: List<string>;
  values?: List<number>;
}

export const ExchangeService = {
  listSupportedCurrencies: () =>
    read<{ dataPlane?: { currencies?: List<string> } | null }>('/v1/qan/exchange/currencies'),
  listExchange: () =>
    filled(
      read<{
        dataPlane?: { exchangeSet?: ExchangeSet | null } | null;
        chartPlane?: { history?: List<RateHistory> } | null;
      }>('/v1/qan/exchange'),
      { dataPlane: { exchangeSet: { baseCode: '', byDate: [{ rateList: [{ rate: 0, userRate: 0 }] }] } } },
    ),
  /** Sending the engine's own rate takes an override back. */
  overrideExchange: (req: { date: string; rateList: { currencyCode: string; rateValue: number }[] }) =>
    write('/v1/qan/exchange/override', req),
};
