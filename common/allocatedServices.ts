import type { BillMoney, List, UBillAccount } from './billRecords.ts';
import { groupKeyLabel } from './groupKeyLabel.ts';

interface ServiceCost {
  /** Null: what is allocated by a tag or by resource has no services to tell. */
  service: string | null;
  bill: Pick<BillMoney, 'invoice' | 'payment'>;
}

/** What allocated accounts cost, service by service as far as they are divided by these. */
export function allocatedServices(accounts: List<UBillAccount> | undefined): ServiceCost[] {
  return (accounts ?? []).flatMap((account): ServiceCost[] =>
    (account.groupBy || 'service') === 'service'
      ? (account.groups ?? []).map(group => ({ service: groupKeyLabel(group.groupKey), bill: group }))
      : [{ service: null, bill: account }],
  );
}
