import { useState } from 'react';
import type { Metric } from '#common/billRecords.ts';
import type { ChargeType } from '../days/anomalyRange.ts';

/**
 * On which bill each column judges; `latest` was chosen last. It outlives the columns: while another period loads, they make
 * room for a placeholder.
 */
export function useBillTypes() {
  const [billTypes, setBillTypes] = useState<Record<ChargeType | 'latest', Metric>>({
    onDemand: 'payment',
    subscription: 'payment',
    latest: 'payment',
  });
  const choose = (chargeType: ChargeType, billType: Metric) =>
    setBillTypes(last => ({ ...last, [chargeType]: billType, latest: billType }));
  return { billTypes, choose };
}
