import type { AllocatedUsageRow } from '#common/allocationRows.ts';
import { useHasPrevious } from '#page/billParts/slice/useHasPrevious.ts';
import { ReadProgress } from './ReadProgress.tsx';
import { UsageTableView } from './UsageTableView.tsx';
import type { useAllocatedUsage } from './useAllocatedUsage.ts';

interface UsageOfPeriodsProps {
  read: ReturnType<typeof useAllocatedUsage>;
  /** Those of the read that are to be shown. */
  rows: readonly AllocatedUsageRow[];
  currency: string;
  /** There was no bill of the month before of an account behind them. */
  isFirst?: boolean | undefined;
  phoneMinimal?: boolean;
}

/** Charge items with the way that their read takes through its periods. */
export function UsageOfPeriods({ read, isFirst, ...shown }: UsageOfPeriodsProps) {
  const { loading, error, refresh, refreshing, done, timestamps } = read;
  const isRange = timestamps.length > 1;
  const hasPrevious = useHasPrevious();
  return (
    <>
      <ReadProgress loading={loading} done={done} total={timestamps.length} />
      <UsageTableView
        {...shown}
        loading={loading}
        error={error}
        onRefresh={refresh}
        refreshing={refreshing}
        hideDelta={
          isRange ||
          !shown.rows.every(({ bill: { payment } }) => hasPrevious({ timestamp: timestamps[0]!, payment, isFirst }))
        }
        periods={isRange ? timestamps : undefined}
      />
    </>
  );
}
