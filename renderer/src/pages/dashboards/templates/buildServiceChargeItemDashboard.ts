import type { ABill } from '#common/billRecords.ts';
import { i18n } from '#page/config/i18n.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';
import type { AccountOption } from '../sources/usePanelAccounts.ts';
import { type AccountFilters, accountSource, templatePanels } from './templatePanels.ts';

/** The names of the most expensive services of bills by service. */
export function rankServicesByCost(bills: readonly ABill[], count: number): string[] {
  const totals = new Map<string, number>();
  for (const { groupKey, payment } of bills.flatMap(bill => bill.groups ?? [])) {
    const name = groupKey?.key;
    if (name) totals.set(name, (totals.get(name) ?? 0) + (payment?.curr?.total ?? 0));
  }
  return [...totals]
    .filter(([, total]) => total > 0)
    .toSorted(([, a], [, b]) => b - a)
    .slice(0, count)
    .map(([name]) => name);
}

const BLOCK_HEIGHT = 14;

/** For each service what its charge items cost, and how much of them was used. */
export function buildServiceChargeItemDashboard(
  account: AccountOption,
  services: readonly string[],
  filters: AccountFilters,
): DashboardPanel[] {
  return templatePanels(
    services.flatMap((service, rank) => {
      const y = rank * BLOCK_HEIGHT;
      const source = { ...accountSource(account, filters), serviceName: service };
      const cost = { type: 'chargeItemBills', ...source } as const;
      return [
        {
          title: i18n.t('dashboard:preset.chargeItemCost', { service }),
          description: service,
          chartType: 'bar',
          gridPos: { x: 0, y, w: 24, h: 6 },
          dataSource: cost,
        },
        {
          title: i18n.t('dashboard:preset.costShareOf', { service }),
          description: service,
          chartType: 'pie',
          gridPos: { x: 0, y: y + 6, w: 12, h: 8 },
          dataSource: cost,
        },
        {
          title: i18n.t('dashboard:preset.usageOf', { service }),
          description: service,
          chartType: 'line',
          gridPos: { x: 12, y: y + 6, w: 12, h: 8 },
          dataSource: { type: 'chargeItemUsageGroup', ...source },
        },
      ];
    }),
  );
}
