import { useState } from 'react';
import type { Metric } from '#common/billRecords.ts';
import type { ChargeType } from '../days/anomalyRange.ts';

/**
 * On which bill each column judges; `latest` was chosen last. The columns may differ, and only begin with the metric of
 * the view before. It outlives them: while another period loads, they make room for a placeholder.
 */
export function useBillTypes(first: Metric) {
  const [billTypes, setBillTypes] = useState({ onDemand: first, subscription: first, latest: first });
  const choose = (chargeType: ChargeType, billType: Metric) =>
    setBillTypes(last => ({ ...last, [chargeType]: billType, latest: billType }));
  return { billTypes, choose };
}
