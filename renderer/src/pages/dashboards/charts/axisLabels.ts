import { round } from '#common/round.ts';
import { formatAxisNumber } from '#page/components/charts/axisTexts.ts';

/** A short number: "1.2k". What is tiny keeps its leading digits. */
export function fmtNum(value: number): string {
  const size = Math.abs(value);
  if (size === 0) return '0';
  if (size >= 1e6) return `${round(value / 1e6, 1)}M`;
  if (size >= 1e3) return `${round(value / 1e3, 1)}k`;
  if (size >= 1) return String(round(value));
  return size >= 1e-5 ? String(Number(value.toPrecision(4))) : value.toExponential(2);
}

const CURRENCY_SYMBOLS: Readonly<Record<string, string>> = {
  USD: '$',
  CNY: '¥',
  JPY: '¥',
  EUR: '€',
  GBP: '£',
  KRW: '₩',
  HKD: '$',
  SGD: '$',
  AUD: '$',
  CAD: '$',
  INR: '₹',
  RUB: '₽',
  THB: '฿',
  TRY: '₺',
};

export const currencySymbol = (currency: string) => CURRENCY_SYMBOLS[currency] ?? `${currency} `;

/** What stands on a panel's axis, whose labels are a `step` apart. */
export const tickText = (value: number, step: number, symbol: string): string =>
  symbol + formatAxisNumber(value, step, 'kM');
