import { useTranslation } from 'react-i18next';
import type { ABill, PBill } from '#common/billRecords.ts';
import { type BillsTableProps, BillRowsTable } from '../../aggregate/BillRowsTable.tsx';
import { PBillAccountTable } from './PBillAccountTable.tsx';

interface PBillPeriodTableProps extends Omit<BillsTableProps<ABill>, 'accounts'> {
  buckets: readonly PBill[];
}

/** A range month by month or day by day, each with its accounts. */
export function PBillPeriodTable({ buckets, currency, ...refresh }: PBillPeriodTableProps) {
  const { t } = useTranslation('bills');
  return (
    <BillRowsTable
      {...refresh}
      rows={buckets.map(bucket => ({
        id: bucket.timestamp,
        name: bucket.timestamp,
        money: bucket,
        canExpand: (bucket.vIzoze ?? []).length > 0,
        bucket,
      }))}
      sortBy="name"
      heading={t('allocation.period')}
      currency={currency}
      empty={t('pbill.noData')}
      renderDetail={({ bucket }) => (
        <PBillAccountTable toolbar={false} accounts={bucket.vIzoze ?? []} currency={currency} />
      )}
    />
  );
}
