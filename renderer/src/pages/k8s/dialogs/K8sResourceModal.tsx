import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { K8sBill } from '#page/api/K8sService.ts';
import { PINNED_LAST } from '#page/components/table/pinned.ts';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import { TruncatedId } from '#page/components/table/TruncatedId.tsx';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { isOnePeriod } from '../billGroups.ts';
import { CostTable } from '../tables/CostTable.tsx';
import { dimCol } from '../tables/dimCol.ts';
import { k8sMoneyColumns } from '../tables/k8sMoneyColumns.ts';
import { type K8sResourceRow, resourceRows } from './costRows.ts';
import { DetailDialog, type DetailDialogProps, TableFrame } from './DetailDialog.tsx';

interface K8sResourceModalProps extends DetailDialogProps {
  bills: readonly K8sBill[];
  currency: string;
}

const search = searchFilterFn<K8sResourceRow>(({ resourceId, service, region, chargeType, costUnit }) =>
  [resourceId, service, region, chargeType, costUnit].join(' '),
);

/** The cloud resources behind cost rows. */
export function K8sResourceModal({ bills, currency, ...dialog }: K8sResourceModalProps) {
  const { t } = useTranslation('k8s');
  const rows = useMemo(() => resourceRows(bills, t('table.unallocated')), [bills, t]);
  const columns = useMemo<TableColumnDef<K8sResourceRow>[]>(
    () => [
      tableColumns<K8sResourceRow>().accessor('resourceId', {
        id: 'resource',
        header: t('drill.resource'),
        cell: ({ getValue }) => <TruncatedId value={getValue()} />,
      }),
      dimCol('service', t('detail.service')),
      dimCol('region', t('detail.region')),
      dimCol('chargeType', t('detail.chargeType')),
      dimCol('costUnit', t('detail.costUnit')),
      ...k8sMoneyColumns<K8sResourceRow>({
        t,
        currency,
        withChange: isOnePeriod(bills),
        meta: { payment: PINNED_LAST },
      }),
    ],
    [t, currency, bills],
  );
  return (
    <DetailDialog {...dialog} className="max-w-[88vw]">
      <TableFrame>
        <CostTable
          fixedLayout
          rows={rows}
          columns={columns}
          search={search}
          searchPlaceholder={t('detail.searchResource')}
        />
      </TableFrame>
    </DetailDialog>
  );
}
