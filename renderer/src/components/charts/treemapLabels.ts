import { EPSILON } from '#common/money.ts';
import { percentText } from '#common/percentText.ts';

const WHITE = '#ffffff';
const BLACK = '#18181b';

export interface ChangeChip {
  text: string;
  /** Of the text. */
  color: string;
  /** Added or gone: neither good nor bad. */
  neutral: boolean;
}

export interface ChangeLabels {
  added: string;
  gone: string;
}

/** How an amount changed against the period before; null when the change is too small to tell. */
export function changeChip(value: number, previous: number, labels: ChangeLabels): ChangeChip | null {
  if (Math.abs(value - previous) < EPSILON) return null;
  if (previous <= 0) return { text: labels.added, color: WHITE, neutral: true };
  if (value <= 0) return { text: labels.gone, color: WHITE, neutral: true };
  const percent = ((value - previous) / previous) * 100;
  const size = Math.abs(percent);
  if (size < 1) return null;
  const figure = size >= 1000 ? '>999%' : percentText(size);
  return percent > 0
    ? { text: `▲ ${figure}`, color: '#dc2626', neutral: false }
    : { text: `▼ ${figure}`, color: '#15803d', neutral: false };
}

function channelsOf(color: string): number[] {
  const hex = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(color);
  if (hex) return hex.slice(1).map(channel => Number.parseInt(channel, 16));
  return (color.match(/\d+(\.\d+)?/g) ?? []).slice(0, 3).map(Number);
}

/** White or near-black: what reads better on a fill. */
export function inkOn(fill: string): string {
  const [red, green, blue] = channelsOf(fill).map(channel => {
    const share = channel / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  if (red === undefined || green === undefined || blue === undefined) return WHITE;
  const luminance = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  return 1.05 / (luminance + 0.05) >= (luminance + 0.05) / 0.059 ? WHITE : BLACK;
}
