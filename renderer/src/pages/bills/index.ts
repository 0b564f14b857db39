// What other features use of the bill views.

export { periodParams } from './address/periodParams.ts';
export { urlPeriod } from './address/urlPeriod.ts';
export { usePatchParams } from './address/usePatchParams.ts';
export { DBillDailyTrendCard } from './cards/DBillDailyTrendCard.tsx';
export { AccountUsage } from './allocated/AccountUsage.tsx';
export { BillGroupSelector } from './controls/BillGroupSelector.tsx';
export { BillMetricSwitch } from './controls/BillMetricSwitch.tsx';
export { BillToolbar } from './controls/BillToolbar.tsx';
export { CurrencyMenu, type CurrencyMenuProps } from './controls/CurrencyMenu.tsx';
export { FiltersBoard } from './controls/FiltersBoard.tsx';
export { PBillMobileToolbar } from './controls/PBillMobileToolbar.tsx';
export { VIzozeTagsSelector } from './controls/VIzozeTagsSelector.tsx';
export { useBillDefaultCurrency } from './dashboardTab/useBillDefaultCurrency.ts';
export { useExplorerAddress } from './explorer/useExplorerAddress.ts';
export { GrantProvider } from './layout/GrantProvider.tsx';
export { ScopeFrame } from './layout/ScopeFrame.tsx';
export { type SharedScopes, sharedScopes } from './layout/sharedScopes.ts';
export { GroupUsageTable } from './usage/GroupUsageTable.tsx';
export { BillsFiltersForm } from './controls/BillsFiltersForm.tsx';
export { FilterChips } from './controls/FilterChips.tsx';
export { FilterPopover } from './resourceTable/FilterPopover.tsx';
export type { Page } from './resourceTable/Pager.tsx';
export { SelectionBanner } from './resourceTable/SelectionBanner.tsx';
export { type RowQuery, useRowQuery } from './resourceTable/useRowQuery.ts';
export { type ResourceTableRow, VTagResourceTable } from './resourceTable/VTagResourceTable.tsx';
