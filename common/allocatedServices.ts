import type { BillMoney, List, UBillAccount } from './billRecords.ts';
import { groupKeyLabel } from './groupKeyLabel.ts';
import { basisOf } from './mergeBills.ts';

interface ServiceCost {
  /** Null: what is allocated by a tag or by resource has no services to tell. */
  service: string | null;
  bill: Pick<BillMoney, 'invoice' | 'payment'>;
}

/** What allocated accounts cost, service by service as far as they are divided by these. */
export function allocatedServices(accounts: List<UBillAccount> | undefined): ServiceCost[] {
  return (accounts ?? []).flatMap((account): ServiceCost[] => {
    const groups = account.groups ?? [];
    if (!isByService(account) && !groups.some(group => isByService(basisOf(account, group)))) {
      return [{ service: null, bill: account }];
    }
    return groups.map(group => ({
      service: isByService(basisOf(account, group)) ? groupKeyLabel(group.groupKey) : null,
      bill: group,
    }));
  });
}

const isByService = ({ groupBy, isResourceMapping }: Pick<UBillAccount, 'groupBy' | 'isResourceMapping'>) =>
  !isResourceMapping && (groupBy || 'service') === 'service';
