import { distinctNames } from '#common/distinctNames.ts';
import type { InventoryStats } from '#common/inventoryRecords.ts';
import { parsePeriod } from '#common/period.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useAccountsLackingBills } from '#page/billParts/aggregate/useAccountsLackingBills.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import { getDefaultCurrency } from '#page/config/currency.ts';

/** The names of the accounts without whose bills of this month the costs of these products are. */
export function useResourceBillsLacking(products: readonly (InventoryStats | null | undefined)[]): readonly string[] {
  const accounts = useOwnAccounts().data?.data?.accountList ?? [];
  // The statistics know the accounts that have resources by their names alone.
  const labels = new Set(products.flatMap(stats => stats?.distribution?.['account'] ?? []).map(({ label }) => label));
  const names = distinctNames(accounts);
  const listed = accounts.filter(({ id, name }) => labels.has(name) || labels.has(names.get(id)!));
  return useAccountsLackingBills(
    listed.map(({ id }) => id),
    parsePeriod(useCurrentMonth()),
    getDefaultCurrency(),
  ).accounts;
}
