import type { ResourceCost } from '#common/inventoryRecords.ts';
import { money } from '#common/resourceUnits.ts';

/** What has no bill of this month yet, as a subscription before it falls due, isn't told to cost nothing. */
export const costText = (cost: ResourceCost | undefined, currency: string): string =>
  cost?.available ? money(cost.payment, currency) : '—';
