import { percentText } from './percentText.ts';
import { formatCurrency } from './money.ts';

const NO_VALUE = '—';

/** Whole from 100 on and in the smallest unit, else with one decimal: "1.5 KB". */
function scaled(value: number | null | undefined, base: number, units: readonly string[]): string {
  if (!value || value <= 0) return `0 ${units[0]}`;
  let [size, index] = [value, 0];
  while (size >= base && index < units.length - 1) {
    size /= base;
    index += 1;
  }
  return `${index === 0 || size >= 100 ? Math.round(size) : size.toFixed(1)} ${units[index]}`;
}

const BYTES = ['B', 'KB', 'MB', 'GB', 'TB', 'PB'];
const BITS = ['bps', 'Kbps', 'Mbps', 'Gbps', 'Tbps'];

export const fmtBytes = (bytes?: number | null) => scaled(bytes, 1024, BYTES);

/** `bits` per second. */
export const fmtBits = (bits?: number | null) => scaled(bits, 1000, BITS);

/** A missing amount counts as nothing. */
export const money = (amount: number | null | undefined, currency?: string) => formatCurrency(amount ?? 0, currency);

/** What is saved when `rate` of the list price is paid: "-15.00%". */
export const discountLabel = (rate?: number | null) =>
  !rate || rate >= 1 ? NO_VALUE : `-${percentText((1 - rate) * 100)}`;
