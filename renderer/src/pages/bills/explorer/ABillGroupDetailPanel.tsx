import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill, BillDetailRow, BillFilters, BillGroup } from '#common/billRecords.ts';
import { DetailPanelTabs } from '#page/components/DetailPanelTabs.tsx';
import { ResourceBillSummaryTable } from '../resources/ResourceBillSummaryTable.tsx';
import { GroupUsageTable } from '../usage/GroupUsageTable.tsx';
import { ABillDrillPanel } from './ABillDrillPanel.tsx';
import type { DrillAccount } from './DrillAccount.ts';
import { RemoteGroupRowsTable } from './RemoteGroupRowsTable.tsx';

interface ABillGroupDetailPanelProps extends BillFilters {
  accountId: string;
  accountType: string;
  groupBy: string;
  group: BillGroup;
  abill: ABill;
  currency: string;
  isExpanded: boolean;
  /** Stands above the open tab. */
  actions?: ReactNode;
  /** Drills over these accounts at once. */
  drillAccounts?: readonly DrillAccount[];
}

const NO_ROWS: BillDetailRow[] = [];

/** One group of a bill from all sides. */
export function ABillGroupDetailPanel({
  accountId,
  accountType,
  groupBy,
  group,
  abill,
  currency,
  isExpanded,
  filterDimensions,
  filterTags,
  actions,
  drillAccounts,
}: ABillGroupDetailPanelProps) {
  const { t } = useTranslation('bills');
  if (!isExpanded) return null;
  const groupKey = group.groupKey?.key ?? '';
  const view = { currency, abill, filterDimensions, filterTags };
  const slice = { ...view, accountId, accountType, groupBy, groupKey };
  const [firstAccount] = drillAccounts ?? [];
  return (
    <DetailPanelTabs
      contentClassName="pt-2"
      actions={(tab: string) => (tab === 'drill' && firstAccount ? undefined : actions)}
      tabs={[
        {
          id: 'drill',
          label: t('drill.title'),
          content: (
            <ABillDrillPanel
              {...view}
              accountId={firstAccount?.accountId ?? accountId}
              accountType={firstAccount?.accountType || accountType}
              rows={(!firstAccount && group.rows) || NO_ROWS}
              accounts={firstAccount && drillAccounts}
              baseGroupBy={groupBy}
              baseGroupKey={groupKey}
              baseLabel={groupKey || group.groupKey?.desc || '—'}
            />
          ),
        },
        {
          id: 'groups',
          label: t('detail.tabGroups'),
          content: <RemoteGroupRowsTable {...slice} />,
        },
        {
          id: 'resources',
          label: t('detail.tabResources'),
          content: <ResourceBillSummaryTable key={accountId} {...slice} isExpanded />,
        },
        {
          id: 'usage',
          label: t('detail.tabUsage'),
          content: <GroupUsageTable key={accountId} {...slice} isExpanded />,
        },
      ]}
    />
  );
}
