import { useMemo } from 'react';
import type { AllocatedUsageRow } from '#common/allocationRows.ts';
import type { UBillAccount } from '#common/billRecords.ts';
import type { AllocationScope } from './AllocationScope.ts';
import { UsageOfPeriods } from './UsageOfPeriods.tsx';
import { isMapped } from './useAllocatedRows.ts';
import { useAllocatedUsage } from './useAllocatedUsage.ts';

/** The values that a dimension may have. */
export interface DimensionChoice {
  id: string;
  value: string[];
}

interface AccountUsageProps extends AllocationScope {
  account: UBillAccount;
  /** Narrows it to one group of the account. */
  defaultGroupKey?: string | undefined;
  /** Keeps what somebody bears a part of. */
  onlyMapped?: boolean | undefined;
  /** "onDemand" or "subscription"; absent for both. */
  chargeType?: string;
  dimFilters?: readonly DimensionChoice[];
  phoneMinimal?: boolean;
}

const NO_ROWS: AllocatedUsageRow[] = [];

/** What an allocated account was charged for. */
export function AccountUsage({
  account: { accountId, mountPoint },
  defaultGroupKey = '',
  onlyMapped = false,
  chargeType = '',
  dimFilters,
  phoneMinimal = false,
  ...scope
}: AccountUsageProps) {
  const owner = { accountId, mountPoint, groupKey: defaultGroupKey, chargeType };
  const read = useAllocatedUsage(owner, scope);
  const { data } = read;
  const rows = useMemo(
    () =>
      (data ?? NO_ROWS).filter(
        ({ coverage, dimList }) =>
          (!onlyMapped || isMapped(coverage)) &&
          (dimFilters ?? []).every(({ id, value }) =>
            dimList?.some(({ groupBy, groupKey }) => groupBy === id && value.includes(groupKey.key)),
          ),
      ),
    [data, onlyMapped, dimFilters],
  );
  return <UsageOfPeriods read={read} rows={rows} currency={scope.currency} phoneMinimal={phoneMinimal} />;
}
