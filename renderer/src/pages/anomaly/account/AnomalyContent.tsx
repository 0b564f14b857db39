import { useMemo } from 'react';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { AnomalyAnswer, BillFilters, Metric, TimePeriod } from '#common/billRecords.ts';
import { AnomalyChargeColumn } from '../column/AnomalyChargeColumn.tsx';
import { ChargeColumns } from '../column/ChargeColumns.tsx';
import type { ChargeType } from '../days/anomalyRange.ts';
import { buildAnomalyExtData } from '../days/buildAnomalyExtData.ts';

interface AnomalyContentProps extends BillFilters {
  account: ProvAccount;
  groupBy: string;
  currency: string;
  ownCurrency: string;
  timePeriod: TimePeriod;
  answer: AnomalyAnswer;
  onRefresh: () => Promise<AnomalyAnswer>;
  refreshing: boolean;
  billTypes: Record<ChargeType, Metric>;
  onBillTypeChange: (chargeType: ChargeType, billType: Metric) => void;
}

/** An account's anomalies, by charge type. */
export function AnomalyContent({
  groupBy,
  answer,
  onRefresh,
  billTypes,
  onBillTypeChange,
  ...shared
}: AnomalyContentProps) {
  const buckets = useMemo(() => buildAnomalyExtData(groupBy, answer), [groupBy, answer]);
  return (
    <ChargeColumns>
      {chargeType => (
        <AnomalyChargeColumn
          {...shared}
          data={buckets}
          chargeType={chargeType}
          billType={billTypes[chargeType]}
          onBillTypeChange={next => onBillTypeChange(chargeType, next)}
          onRefresh={async () => buildAnomalyExtData(groupBy, await onRefresh())}
        />
      )}
    </ChargeColumns>
  );
}
