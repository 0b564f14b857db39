import { useState } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { BillFilters, Metric, TimePeriod } from '#common/billRecords.ts';
import { NoValue } from '#page/components/NoValue.tsx';
import { AnomalyChart } from '../chart/AnomalyChart.tsx';
import type { ChargeType } from '../days/anomalyRange.ts';
import { type AnomalyExtData, nameOfData } from '../days/buildAnomalyExtData.ts';
import { AnomalyOverview } from './AnomalyOverview.tsx';
import { AnomalyTable } from './AnomalyTable.tsx';
import type { AnomalyViewScope } from './AnomalyViewScope.ts';

export interface AnomalyChargeColumnProps extends Partial<BillFilters> {
  /** Absent in an organisation, which has a `scope` instead. */
  account?: ProvAccount;
  scope?: AnomalyViewScope;
  chargeType: ChargeType;
  /** The whole scope first. */
  data: readonly AnomalyExtData[];
  currency: string;
  ownCurrency?: string;
  /** The first and last day that were judged. */
  timePeriod: TimePeriod;
  /** Reads the view anew; rejects when it couldn't be. */
  onRefresh: () => Promise<readonly AnomalyExtData[]>;
  refreshing: boolean;
  billType: Metric;
  onBillTypeChange: (billType: Metric) => void;
}

/** One charge type of an anomaly view: what is chosen, its chart, and its days. */
export function AnomalyChargeColumn({
  data,
  filterDimensions = [],
  filterTags,
  billType,
  onBillTypeChange,
  currency,
  ownCurrency,
  refreshing,
  ...shared
}: AnomalyChargeColumnProps) {
  // A group without a name has an empty key.
  const [groupKey, setGroupKey] = useState<string>();
  const active = data.find(bucket => bucket.groupKey.key === groupKey) ?? data[0];
  if (!active) {
    return (
      <div className="flex h-40 items-center justify-center rounded-card border border-border bg-card">
        <NoValue />
      </div>
    );
  }
  const filters = { filterDimensions, filterTags: filterTags ?? null };
  return (
    <div className="flex min-w-0 flex-col gap-3">
      <AnomalyOverview
        {...shared}
        {...filters}
        data={data}
        groupKey={active.groupKey.key}
        onGroupKeyChange={setGroupKey}
        billType={billType}
        onBillTypeChange={onBillTypeChange}
      />
      <AnomalyChart
        title={nameOfData(active)}
        data={active}
        chargeType={shared.chargeType}
        billType={billType}
        currency={currency}
        ownCurrency={ownCurrency}
      />
      <AnomalyTable
        {...shared}
        {...filters}
        data={active}
        billType={billType}
        currency={currency}
        refreshing={refreshing}
      />
    </div>
  );
}
