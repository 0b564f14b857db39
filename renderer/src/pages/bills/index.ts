// What other features may use of the bill views.

export type { AddressPatch, BillsViewParams } from './address/BillsViewParams.ts';
export { billPeriodText } from './address/billPeriodText.ts';
export { billViewLabel } from './address/billViewLabel.ts';
export { type BillViewType, type ExplorerPeriod, explorerPeriod } from './address/explorerPeriod.ts';
export { periodParams } from './address/periodParams.ts';
export { urlPeriod } from './address/urlPeriod.ts';
export { usePatchParams } from './address/usePatchParams.ts';

export { agentScope, type AgentScopeState, type HomeScope, useAgentScope } from '#page/app/context/agent/agentScope.ts';
export * from '#page/app/context/agent/buildViewContext.ts';
export { useCurrentPageScope } from '#page/app/context/agent/currentPageScope.ts';
export {
  buildScopedPrompt,
  buildViewHeader,
  type ReferenceReport,
  withLanguage,
} from '#page/app/context/agent/prompts.ts';
export { splitInjectedPrompt } from '#page/app/context/agent/splitInjectedPrompt.ts';
export { useAgentView } from '#page/app/context/agent/useAgentView.ts';
export { useCostAgentAsk } from '#page/app/context/agent/useCostAgentAsk.ts';
export type { ViewContext } from '#page/app/context/agent/ViewContext.ts';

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
export { PeriodPicker } from '#page/components/period/PeriodPicker.tsx';
export { ScopeSwitcherButton } from './controls/ScopeSwitcherButton.tsx';
export { ToolboxMoreMenu } from './controls/ToolboxMoreMenu.tsx';
export { usePeriodLabel } from '#page/components/period/usePeriodLabel.ts';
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
export { useIsPhone, useMediaQuery } from '#page/components/useMediaQuery.ts';
export { usePinnedPanel } from '#page/components/usePinnedPanel.ts';
