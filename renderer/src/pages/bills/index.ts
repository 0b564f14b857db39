// What other features may use of the bill views.

export type { AddressPatch, BillsViewParams } from './address/BillsViewParams.ts';
export { billPeriodText } from './address/billPeriodText.ts';
export { billViewLabel } from './address/billViewLabel.ts';
export { type BillViewType, type ExplorerPeriod, explorerPeriod } from './address/explorerPeriod.ts';
export { periodParams } from './address/periodParams.ts';
export { urlPeriod } from './address/urlPeriod.ts';
export { usePatchParams } from './address/usePatchParams.ts';

export { agentScope, type AgentScopeState, type HomeScope, useAgentScope } from './agentContext/agentScope.ts';
export * from './agentContext/buildViewContext.ts';
export { useCurrentPageScope } from './agentContext/currentPageScope.ts';
export { buildScopedPrompt, buildViewHeader, type ReferenceReport, withLanguage } from './agentContext/prompts.ts';
export { splitInjectedPrompt } from './agentContext/splitInjectedPrompt.ts';
export { useAgentView } from './agentContext/useAgentView.ts';
export { useCostAgentAsk } from './agentContext/useCostAgentAsk.ts';
export type { ViewContext } from './agentContext/ViewContext.ts';

export { DBillDailyTrendCard } from './cards/DBillDailyTrendCard.tsx';

export { BillAccountSelector } from './controls/BillAccountSelector.tsx';
export { BillGroupSelector } from './controls/BillGroupSelector.tsx';
export { BillMetricSwitch } from './controls/BillMetricSwitch.tsx';
export { BillScopeBar } from './controls/BillScopeBar.tsx';
export { BillsFiltersDrawer } from './controls/BillsFiltersDrawer.tsx';
export { BillsFiltersForm } from './controls/BillsFiltersForm.tsx';
export { BillToolbar } from './controls/BillToolbar.tsx';
export { CurrencyMenu } from './controls/CurrencyMenu.tsx';
export { FiltersBoard } from './controls/FiltersBoard.tsx';
export { GroupByDropdown } from './controls/GroupByDropdown.tsx';
export { buildGroupByOptions, tagKeyFromGroupBy } from './controls/groupByOptions.ts';
export { PBillMobileToolbar } from './controls/PBillMobileToolbar.tsx';
export { PeriodPicker } from './controls/PeriodPicker.tsx';
export { ScopeSwitcherButton } from './controls/ScopeSwitcherButton.tsx';
export { ToolboxMoreMenu } from './controls/ToolboxMoreMenu.tsx';
export { usePeriodLabel } from './controls/usePeriodLabel.ts';
export { VIzozeTagsSelector } from './controls/VIzozeTagsSelector.tsx';

export { buildTreemapLeaves, leafId } from './charts/buildTreemapLeaves.ts';
export { GroupChargeItemChart } from './charts/GroupChargeItemChart.tsx';
export type { TreemapPick } from './charts/TreemapPick.ts';
export { TreemapUsageModal } from './charts/TreemapUsageModal.tsx';
export { toUsageChartRows } from './charts/toUsageChartRows.ts';
export { DashboardTab } from './dashboardTab/DashboardTab.tsx';
export { useBillDefaultCurrency } from './dashboardTab/useBillDefaultCurrency.ts';

export { BillsScopeDrawerContext, useBillsScopeDrawer } from './layout/BillsScopeDrawerContext.ts';
export { GrantProvider } from './layout/GrantProvider.tsx';
export * from './layout/pageViewBar.ts';
export { BillsScopeTreeContent } from './layout/scopeTree/BillsScopeTreeContent.tsx';
export { unitDotColor, unitDotColorMap } from './layout/scopeTree/unitColors.ts';
export { useIsPhone, useMediaQuery } from './layout/useMediaQuery.ts';
export { usePinnedPanel } from './layout/usePinnedPanel.ts';
