/** Less than half a cent is rounding, not money. */
export const EPSILON = 0.005;

const NO_VALUE = '—';

const formats = new Map<string, Intl.NumberFormat>();

/** Money reads the same in every interface language. */
export function moneyFormat(
  currency: string,
  minimumFractionDigits: number,
  maximumFractionDigits = 2,
): Intl.NumberFormat {
  const key = `${currency} ${minimumFractionDigits} ${maximumFractionDigits}`;
  let format = formats.get(key);
  if (!format) {
    const style = { style: 'currency', currency, currencyDisplay: 'narrowSymbol' } as const;
    format = new Intl.NumberFormat('zh-CN', { ...style, minimumFractionDigits, maximumFractionDigits });
    formats.set(key, format);
  }
  return format;
}

const isCurrencyCode = (code: string) => /^[a-z]{3}$/i.test(code);

/** Minus nothing is nothing: "-¥0.00" would look like a credit. */
const unsignZero = (amount: number) => (Math.abs(amount) < EPSILON ? 0 : amount);

/** The currency of what records say: of the first that names one. As in bills, what names none is in dollars. */
export function currencyOf(...records: ({ currency?: string | null | undefined } | null | undefined)[]): string {
  return records.find(record => record?.currency)?.currency ?? 'USD';
}

/** Exact money: "¥1,234.50". */
export function formatCurrency(amount: number, currency?: string): string {
  const code = currency || 'USD';
  if (!Number.isFinite(amount)) return NO_VALUE;
  if (!isCurrencyCode(code)) return `${unsignZero(amount).toFixed(2)} ${code}`;
  return moneyFormat(code, 2).format(unsignZero(amount));
}

const UNITS = [
  { unit: 'K', scale: 1e3 },
  { unit: 'M', scale: 1e6 },
  { unit: 'B', scale: 1e9 },
] as const;

/** Short money for cards: "¥1.23K". */
export function formatCompactCurrency(amount: number, currency?: string): string {
  const code = currency || 'USD';
  const size = Math.abs(amount);
  if (!Number.isFinite(amount)) return NO_VALUE;
  if (size < 1e3) return formatCurrency(amount, code);
  // What rounds to 1,000 of a unit is one of the next.
  const { unit, scale } = UNITS.find(({ scale }) => Math.round((size / scale) * 100) / 100 < 1e3) ?? UNITS[2];
  const value = amount / scale;
  if (!isCurrencyCode(code)) return `${Math.round(value * 100) / 100}${unit} ${code}`;
  return moneyFormat(code, 0).format(value) + unit;
}

const SYMBOLS = new Map(
  (
    'EUR € GBP £ JPY ¥ CNY ¥ KRW ₩ CHF Fr CZK Kč DKK kr HUF Ft ILS ₪ INR ₹ ISK kr MYR RM NOK kr PHP ₱ PLN zł RUB ₽ ' +
    'SEK kr THB ฿ TRY ₺ ZAR R'
  )
    .match(/\S+ \S+/g)!
    .map(pair => pair.split(' ') as [string, string]),
);

/** The sign before an amount that is typed in or stands on an axis. */
export function getCurrencySymbol(currency = ''): string {
  const known = SYMBOLS.get(currency);
  if (known || !isCurrencyCode(currency)) return known ?? '$';
  const parts = moneyFormat(currency, 0).formatToParts(0);
  return parts.find(({ type }) => type === 'currency')?.value ?? '$';
}

const compactNumber = new Intl.NumberFormat('en', { notation: 'compact', maximumFractionDigits: 2 });

/** A quantity on a chart's axis. */
export function formatCompactNumber(value: number): string {
  return Number.isFinite(value) ? compactNumber.format(value) : NO_VALUE;
}

/** The share of the list price that is invoiced: 0.8 for 20 % off. 0 when there is no discount. */
export function discountRate(listPrice: number, invoiced: number): number {
  if (!(listPrice > 0) || !(invoiced < listPrice)) return 0;
  return Math.abs(invoiced) / listPrice;
}
