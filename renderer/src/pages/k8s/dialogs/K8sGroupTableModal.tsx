import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { K8sBill } from '#page/api/K8sService.ts';
import { buildGroupsByKey, isOnePeriod } from '../billGroups.ts';
import { CostTable } from '../tables/CostTable.tsx';
import { k8sGroupColumns, searchGroups } from '../tables/k8sGroupColumns.tsx';
import { DetailDialog, type DetailDialogProps, TableFrame } from './DetailDialog.tsx';

interface K8sGroupTableModalProps extends DetailDialogProps {
  groupHeader: string;
  bills: readonly K8sBill[];
  /** The group that a row belongs to; empty for none. */
  groupOf: (bill: K8sBill) => string;
  currency: string;
}

/** Cost rows added up by one of their values. */
export function K8sGroupTableModal({ groupHeader, bills, groupOf, currency, ...dialog }: K8sGroupTableModalProps) {
  const { t } = useTranslation('k8s');
  const rows = useMemo(() => buildGroupsByKey(bills, groupOf), [bills, groupOf]);
  const columns = useMemo(
    () => k8sGroupColumns(t, currency, groupHeader, { withChange: isOnePeriod(bills) }),
    [t, currency, groupHeader, bills],
  );
  return (
    <DetailDialog {...dialog} className="max-w-[880px]">
      <TableFrame>
        <CostTable rows={rows} columns={columns} search={searchGroups} searchPlaceholder={t('table.search')} />
      </TableFrame>
    </DetailDialog>
  );
}
