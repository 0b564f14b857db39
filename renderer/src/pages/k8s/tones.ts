export type Tone = 'success' | 'warning' | 'destructive';

export const TONE_TEXT: Record<Tone, string> = {
  success: 'text-success',
  warning: 'text-warning',
  destructive: 'text-destructive',
};

export const TONE_GROUND: Record<Tone, string> = {
  success: 'bg-success',
  warning: 'bg-warning',
  destructive: 'bg-destructive',
};

/** Of usage to what pods can have: capacity that is used is money well spent. */
export function utilTone(ratio: number): Tone {
  if (ratio >= 0.6) return 'success';
  return ratio >= 0.3 ? 'warning' : 'destructive';
}

/** Of the percentage of a cluster's cost that pays for spare capacity. */
export function idleTone(percent: number): Tone {
  if (percent < 10) return 'success';
  return percent < 30 ? 'warning' : 'destructive';
}
