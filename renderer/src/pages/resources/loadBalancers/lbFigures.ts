import type { UtilMetric } from '#common/inventoryRecords.ts';
import { numberText } from '#common/numberText.ts';

/** A peak as text, whole and grouped unless it has decimals. */
export function metricVal(figure: UtilMetric | undefined, { decimals = 0, suffix = '' } = {}): string {
  const max = figure?.available ? figure.max : undefined;
  if (max === undefined) return '—';
  return (decimals > 0 ? max.toFixed(decimals) : numberText(Math.round(max))) + suffix;
}

interface Backends {
  backendTotal?: number | undefined;
  backendAvailable?: number | undefined;
}

/** All back-ends and those that answer, and whether none is left that does. */
export function backendsOf({ backendTotal: total, backendAvailable: available = 0 }: Backends) {
  if (typeof total !== 'number' || !(total >= 0)) return { text: '—', isDown: false };
  return { text: `${total} / ${available}`, isDown: total === 0 || available === 0 };
}

/** Whatever isn't the internet lies inside the cloud. */
export const networkKey = (addressType: string) =>
  addressType === 'internet' ? 'resource:detail.addrInternet' : 'resource:detail.addrIntranet';
