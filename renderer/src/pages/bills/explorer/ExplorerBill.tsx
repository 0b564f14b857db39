import type { ProvAccount } from '#common/accountRecords.ts';
import type { ABill } from '#common/billRecords.ts';
import { ABillGroupTable } from './ABillGroupTable.tsx';
import { isTagDim } from './drill/drillRows.ts';
import { TagCoverageCards } from './TagCoverageCards.tsx';
import type { useExplorerAddress } from './useExplorerAddress.ts';
import type { useExplorerData } from './useExplorerData.ts';

interface ExplorerBillProps {
  account: ProvAccount;
  bill: ABill;
  address: ReturnType<typeof useExplorerAddress>;
  data: ReturnType<typeof useExplorerData>;
}

/** The bill of one month or one day. */
export function ExplorerBill({ account, bill, address, data }: ExplorerBillProps) {
  const { filters } = address;
  const { groupBy, currency, bills } = data;
  return (
    <>
      {isTagDim(groupBy) && <TagCoverageCards abill={bill} />}
      <ABillGroupTable
        key={groupBy}
        account={account}
        abill={bill}
        groupBy={groupBy}
        currency={currency}
        {...filters}
        onRefresh={bills.refresh}
        refreshing={bills.loading}
      />
    </>
  );
}
