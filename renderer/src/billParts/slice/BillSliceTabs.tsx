/*
 * Lays out a bill or one of its groups in four tabs: the drill, the groups, the resources and the
 * usage. The last three get the same slice of a single account. The drill has its own starting
 * point and can instead run over several accounts, in which case loaded rows are set aside and the
 * accounts form its first column.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ABill, BillDetailRow, BillFilters } from '#common/billRecords.ts';
import { DetailPanelTabs } from '#page/components/DetailPanelTabs.tsx';
import { ResourceBillSummaryTable } from '../resources/ResourceBillSummaryTable.tsx';
import { GroupUsageTable } from '../usage/GroupUsageTable.tsx';
import { ABillDrillPanel } from './ABillDrillPanel.tsx';
import type { DrillAccount } from './DrillAccount.ts';
import { RemoteGroupRowsTable } from './RemoteGroupRowsTable.tsx';

interface BillSliceTabsProps extends BillFilters {
  accountId: string;
  accountType: string;
  abill: ABill;
  currency: string;
  groupBy: string;
  /** Absent: the whole bill. */
  groupKey?: string;
  /** Where the drill begins. */
  drill: { rows: readonly BillDetailRow[]; baseGroupBy: string; baseGroupKey: string; baseLabel: string };
  /** Stands above the open tab. */
  actions?: ReactNode;
  /** Drills over these accounts at once. */
  drillAccounts?: readonly DrillAccount[] | undefined;
}

/**
 * Handed to a drill over several accounts, which doesn't read rows; being one constant, it stays
 * the same between renders.
 */
const NO_ROWS: BillDetailRow[] = [];

/** A bill, or one group of it, from all sides. */
export function BillSliceTabs({ drill, actions, drillAccounts, ...slice }: BillSliceTabsProps) {
  const { t } = useTranslation('bills');
  const { accountId, accountType, abill, currency, filterDimensions, filterTags } = slice;
  // Its presence decides whether the drill runs over several accounts, so an empty list counts the
  // same as none.
  const [firstAccount] = drillAccounts ?? [];
  // Over several accounts the drill tab goes without the actions, while the other tabs keep them.
  // The drill starts with the first account's id and type until one is chosen; an empty type falls
  // back to that of the slice. Resources and usage are keyed by account, so a change of account
  // mounts them anew and drops the state they held.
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
              // What was chosen in one account means nothing in another; a drill over several has them as its first column.
              key={firstAccount ? undefined : accountId}
              {...drill}
              rows={firstAccount ? NO_ROWS : drill.rows}
              accounts={firstAccount && drillAccounts}
              accountId={firstAccount?.accountId ?? accountId}
              accountType={firstAccount?.accountType || accountType}
              abill={abill}
              currency={currency}
              filterDimensions={filterDimensions}
              filterTags={filterTags}
            />
          ),
        },
        { id: 'groups', label: t('detail.tabGroups'), content: <RemoteGroupRowsTable {...slice} /> },
        {
          id: 'resources',
          label: t('detail.tabResources'),
          content: <ResourceBillSummaryTable key={accountId} {...slice} />,
        },
        {
          id: 'usage',
          label: t('detail.tabUsage'),
          content: <GroupUsageTable key={accountId} {...slice} />,
        },
      ]}
    />
  );
}
