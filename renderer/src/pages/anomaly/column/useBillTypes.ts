import { useState } from 'react';
import type { Metric } from '#common/billRecords.ts';
import type { ChargeType } from '../days/anomalyRange.ts';

/**
 * On which bill each column judges; `latest` was chosen last, or else `asked`. The columns may differ, and only begin with
 * `first`. It outlives them: while another period loads, they make room for a placeholder.
 */
export function useBillTypes(first: Metric, asked = first) {
  const [chosen, setChosen] = useState<Partial<Record<ChargeType | 'latest', Metric>>>({});
  const choose = (chargeType: ChargeType, billType: Metric) =>
    setChosen(last => ({ ...last, [chargeType]: billType, latest: billType }));
  return { billTypes: { onDemand: first, subscription: first, latest: asked, ...chosen }, choose };
}
