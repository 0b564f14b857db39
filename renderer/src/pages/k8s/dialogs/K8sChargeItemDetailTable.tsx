import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { K8sResourceBill } from '#page/api/K8sService.ts';
import { PINNED_LAST } from '#page/components/table/pinned.ts';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { UnitStack } from '#page/components/table/UnitStack.tsx';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { CostTable } from '../tables/CostTable.tsx';
import { dimCol } from '../tables/dimCol.ts';
import { k8sMoneyColumns } from '../tables/k8sMoneyColumns.ts';
import { type ChargeItemRow, chargeItemRows } from './chargeItemRows.ts';

interface K8sChargeItemDetailTableProps {
  rbills: readonly K8sResourceBill[];
  currency: string;
  /** Shows the change since the period before. */
  withChange: boolean;
  /** Has failed when it answers false. */
  onRefresh: () => Promise<boolean>;
  refreshing: boolean;
}

const column = tableColumns<ChargeItemRow>();

const search = searchFilterFn<ChargeItemRow>(({ name, code, service, region, costUnit, chargeType }) =>
  [name, code, service, region, costUnit, chargeType].join(' '),
);

/** What the cloud charges for, with prices and quantities. */
export function K8sChargeItemDetailTable({
  rbills,
  currency,
  withChange,
  onRefresh,
  refreshing,
}: K8sChargeItemDetailTableProps) {
  const { t } = useTranslation('k8s');
  const rows = useMemo(() => chargeItemRows(rbills, t('table.unallocated')), [rbills, t]);
  const columns = useMemo<TableColumnDef<ChargeItemRow>[]>(
    () => [
      column.accessor(({ name, code }) => `${name} ${code}`, {
        id: 'chargeItem',
        header: t('detail.chargeItem'),
        cell: ({ row: { original } }) => <NameAndCode {...original} />,
      }),
      dimCol('service', t('detail.service')),
      dimCol('region', t('detail.region')),
      dimCol('costUnit', t('detail.costUnit')),
      dimCol('chargeType', t('detail.chargeType')),
      column.display({
        id: 'unitPrice',
        header: t('detail.unitPrice'),
        cell: ({ row: { original } }) => <UnitStack units={original.priceByUnit} decimals={6} />,
        meta: { align: 'right' },
      }),
      column.display({
        id: 'usage',
        header: t('detail.usage'),
        cell: ({ row: { original } }) => <UnitStack units={original.usageByUnit} withDelta={withChange} />,
        meta: { align: 'right' },
      }),
      ...k8sMoneyColumns<ChargeItemRow>({ t, currency, withChange, meta: { payment: PINNED_LAST } }),
    ],
    [t, currency, withChange],
  );
  return (
    <CostTable
      fixedLayout
      rows={rows}
      columns={columns}
      search={search}
      searchPlaceholder={t('detail.searchChargeItem')}
      emptyMessage={t('drill.noChargeItems')}
      onRefresh={onRefresh}
      refreshing={refreshing}
    />
  );
}

function NameAndCode({ name, code }: Pick<ChargeItemRow, 'name' | 'code'>) {
  return (
    <span className="flex min-w-0 flex-col py-0.5 leading-4">
      <span className="truncate" title={name}>
        {name}
      </span>
      <span className="truncate font-mono text-[11px] text-muted-foreground" title={code}>
        {code}
      </span>
    </span>
  );
}
