import { i18n } from '#page/config/i18n.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';
import type { AccountOption } from '../sources/usePanelAccounts.ts';
import { type AccountFilters, accountSource, packed, templatePanels } from './templatePanels.ts';

/** Each provider calls its dimensions by names of its own: the first one that the account has is taken. */
const SPEC = [
  { title: 'dashboard:preset.total', groupBys: [], chartType: 'line', w: 24 },
  { title: 'dashboard:preset.serviceShare', groupBys: ['service', 'service_code'], chartType: 'pie', w: 12 },
  {
    title: 'dashboard:preset.paymentType',
    groupBys: ['chargeType', 'pay_mode', 'subscriptionType', 'subscription_type'],
    chartType: 'pie',
    w: 12,
  },
  { title: 'dashboard:preset.serviceTrend', groupBys: ['service', 'service_code'], chartType: 'bar', w: 24 },
  { title: 'dashboard:preset.region', groupBys: ['region', 'region_code'], chartType: 'bar', w: 12 },
  { title: 'dashboard:preset.costUnit', groupBys: ['cost_unit', 'costUnit'], chartType: 'bar', w: 12 },
];

/** "" for the total, undefined where the account has none of them. */
export function pickGroupBy(candidates: readonly string[], offered: ReadonlySet<string>): string | undefined {
  return candidates.length === 0 ? '' : candidates.find(groupBy => offered.has(groupBy));
}

/** What an account costs, in all the cuts that it has. */
export function buildAccountDashboard(
  account: AccountOption,
  offered: ReadonlySet<string>,
  filters: AccountFilters,
): DashboardPanel[] {
  const kept = SPEC.flatMap(({ groupBys, ...panel }) => {
    const groupBy = pickGroupBy(groupBys, offered);
    return groupBy === undefined ? [] : [{ ...panel, groupBy, h: 8 }];
  });
  return templatePanels(
    packed(kept).map(({ title, chartType, groupBy, x, y, w, h }) => ({
      title: `${account.name} · ${i18n.t(title)}`,
      chartType,
      gridPos: { x, y, w, h },
      dataSource: { type: 'vIzoze', ...accountSource(account, filters), ...(groupBy && { groupBy }) },
    })),
  );
}
