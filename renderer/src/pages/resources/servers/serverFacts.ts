import type { TFunction } from 'i18next';
import type { InventoryResource, UtilMetric } from '#common/inventoryRecords.ts';
import type { Verdict } from '../cells/verdictsOf.ts';

type Metrics = InventoryResource['metrics'];

/** Percent of what a server has. */
const BW_HIGH = 80;

export const avail = (figure: UtilMetric | undefined) => (figure?.available ? figure : undefined);

/** What to say of the way out. A peak is enough to hit the cap; 0 Mbps is none. */
export function networkFacts(t: TFunction<'resource'>, capMbps: number, metrics: Metrics): Verdict[] {
  const out = avail(metrics?.['netOutKbps']);
  if (out?.max === undefined || capMbps <= 0 || (out.max / 1000 / capMbps) * 100 < BW_HIGH) return [];
  return [{ label: t('detail.flagBwHigh'), tone: 'orange' }];
}

/** "2 Mbps", from kilobits per second. */
export const fmtBw = (kbps: number): string =>
  kbps >= 1000 ? `${Math.round(kbps / 1000)} Mbps` : `${Math.round(kbps)} kbps`;
