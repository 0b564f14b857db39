import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { flattenABillDetailRows } from '#common/aggregateUsage.ts';
import type { ABill, BillDetailRow, BillFilters } from '#common/billRecords.ts';
import { DetailPanelTabs } from '#page/components/DetailPanelTabs.tsx';
import { ABillDrillPanel } from '../explorer/ABillDrillPanel.tsx';
import type { DrillAccount } from '../explorer/DrillAccount.ts';
import { RemoteGroupRowsTable } from '../explorer/RemoteGroupRowsTable.tsx';
import { ResourceBillSummaryTable } from '../resources/ResourceBillSummaryTable.tsx';
import { GroupUsageTable } from '../usage/GroupUsageTable.tsx';
import { periodKeyOf } from './periodKeyOf.ts';

interface ABillMonthDetailPanelProps extends BillFilters {
  account: Pick<ProvAccount, 'id' | 'type'>;
  groupBy: string;
  abill: ABill;
  currency: string;
  isExpanded: boolean;
  /** Stands above the open tab. */
  actions?: ReactNode;
  /** Drills over these accounts at once. */
  drillAccounts?: readonly DrillAccount[];
}

const NO_ROWS: BillDetailRow[] = [];

/** One month or one day of a bill from all sides. */
export function ABillMonthDetailPanel({
  account,
  groupBy,
  abill,
  currency,
  isExpanded,
  filterDimensions,
  filterTags,
  actions,
  drillAccounts,
}: ABillMonthDetailPanelProps) {
  const { t } = useTranslation('bills');
  if (!isExpanded) return null;
  const view = { currency, abill, filterDimensions, filterTags };
  const slice = { ...view, accountId: account.id, accountType: account.type, groupBy };
  const [firstAccount] = drillAccounts ?? [];
  return (
    <DetailPanelTabs
      actions={(tab: string) => (tab === 'drill' && firstAccount ? undefined : actions)}
      tabs={[
        {
          id: 'drill',
          label: t('drill.title'),
          content: (
            <ABillDrillPanel
              {...view}
              accountId={firstAccount?.accountId ?? account.id}
              accountType={firstAccount?.accountType || account.type}
              rows={firstAccount ? NO_ROWS : flattenABillDetailRows([abill], groupBy)}
              accounts={firstAccount && drillAccounts}
              baseGroupBy="total"
              baseGroupKey=""
              baseLabel={periodKeyOf(abill)}
            />
          ),
        },
        { id: 'groups', label: t('detail.tabGroups'), content: <RemoteGroupRowsTable {...slice} /> },
        {
          id: 'resources',
          label: t('detail.tabResources'),
          content: <ResourceBillSummaryTable key={account.id} {...slice} isExpanded />,
        },
        {
          id: 'usage',
          label: t('detail.tabUsage'),
          content: <GroupUsageTable key={account.id} {...slice} isExpanded />,
        },
      ]}
    />
  );
}
