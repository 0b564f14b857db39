import type { AllocatedUsageRow } from '#common/allocationRows.ts';
import { ReadProgress } from './ReadProgress.tsx';
import { UsageTableView } from './UsageTableView.tsx';
import type { useAllocatedUsage } from './useAllocatedUsage.ts';

interface UsageOfPeriodsProps {
  read: ReturnType<typeof useAllocatedUsage>;
  /** Those of the read that are to be shown. */
  rows: readonly AllocatedUsageRow[];
  currency: string;
  phoneMinimal?: boolean;
}

/** Charge items with the way that their read takes through its periods. */
export function UsageOfPeriods({ read, ...shown }: UsageOfPeriodsProps) {
  const { loading, error, refresh, refreshing, done, timestamps } = read;
  const isRange = timestamps.length > 1;
  return (
    <>
      <ReadProgress loading={loading} done={done} total={timestamps.length} />
      <UsageTableView
        {...shown}
        loading={loading}
        error={error}
        onRefresh={refresh}
        refreshing={refreshing}
        hideDelta={isRange}
        periods={isRange ? timestamps : undefined}
      />
    </>
  );
}
