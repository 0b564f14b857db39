import { round } from '#common/round.ts';
import { AXIS_TICK_FONT_SIZE } from '#page/components/charts/chartTheme.ts';

/** A short number: "1.2k". What is tiny keeps its leading digits. */
export function fmtNum(value: number): string {
  const size = Math.abs(value);
  if (size === 0) return '0';
  if (size >= 1e6) return `${round(value / 1e6, 1)}M`;
  if (size >= 1e3) return `${round(value / 1e3, 1)}k`;
  if (size >= 1) return String(round(value));
  return size >= 1e-5 ? String(Number(value.toPrecision(4))) : value.toExponential(2);
}

/** Rounded up at the leading digit: 1,234 gives 2,000. */
export function niceCeil(value: number): number {
  const size = Math.abs(value);
  if (size === 0) return 0;
  const scale = 10 ** Math.floor(Math.log10(size));
  return Math.ceil(size / scale) * scale;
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

let context: CanvasRenderingContext2D | null | undefined;

/** How wide a tick's label is, in pixels. */
export function measureTick(text: string): number {
  if (context === undefined) {
    context = document.createElement('canvas').getContext('2d');
    const family = getComputedStyle(document.body).fontFamily || 'sans-serif';
    if (context) context.font = `${AXIS_TICK_FONT_SIZE}px ${family}`;
  }
  return context ? context.measureText(text).width : 7 * text.length;
}

/** The room for the labels of a value axis that reaches up to `largest`, in pixels. */
export function axisWidth(largest: number, format: (value: number) => string): number {
  const widest = Math.max(...[largest, niceCeil(largest)].map(value => measureTick(format(value))));
  return Math.round(Math.min(80, Math.max(26, widest + 10)));
}
