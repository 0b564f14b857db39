import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { K8sBill } from '#page/api/K8sService.ts';
import { PINNED_LAST } from '#page/components/table/pinned.ts';
import { searchFilterFn } from '#page/components/table/searchFilterFn.ts';
import type { TableColumnDef } from '#page/components/table/useTableModel.ts';
import { isOnePeriod } from '../billGroups.ts';
import { CostTable } from '../tables/CostTable.tsx';
import { dimCol } from '../tables/dimCol.ts';
import { k8sMoneyColumns } from '../tables/k8sMoneyColumns.ts';
import { dimensionRows, type K8sDimensionRow } from './costRows.ts';
import { DetailDialog, type DetailDialogProps, TableFrame } from './DetailDialog.tsx';

interface K8sDimGroupModalProps extends DetailDialogProps {
  bills: readonly K8sBill[];
  currency: string;
}

const search = searchFilterFn<K8sDimensionRow>(({ service, region, costUnit, chargeType }) =>
  [service, region, costUnit, chargeType].join(' '),
);

/** Cost rows added up by where in the cloud's bill they come from. */
export function K8sDimGroupModal({ bills, currency, ...dialog }: K8sDimGroupModalProps) {
  const { t } = useTranslation('k8s');
  const rows = useMemo(() => dimensionRows(bills, t('table.unallocated')), [bills, t]);
  const columns = useMemo<TableColumnDef<K8sDimensionRow>[]>(
    () => [
      dimCol('service', t('detail.service'), { muted: false }),
      dimCol('region', t('detail.region'), { muted: false }),
      dimCol('costUnit', t('detail.costUnit'), { muted: false }),
      dimCol('chargeType', t('detail.chargeType'), { muted: false }),
      ...k8sMoneyColumns<K8sDimensionRow>({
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
          searchPlaceholder={t('detail.searchDim')}
        />
      </TableFrame>
    </DetailDialog>
  );
}
