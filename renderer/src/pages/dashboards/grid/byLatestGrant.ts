import type { SharedScopes } from '#page/billParts/scope/sharedScopes.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';
import { isOfOneAccount } from '../panelDataSource.ts';

/** The panel as the user can read it: what was shared anew has another grant than the one that is stored. */
export function byLatestGrant(panel: DashboardPanel, { accounts, units }: SharedScopes): DashboardPanel {
  const { type, accountId, domainId, rbacAccessId } = panel.dataSource;
  if (!rbacAccessId) return panel;
  const grants = isOfOneAccount(type)
    ? accounts.filter(account => account.accountId === accountId)
    : units.filter(unit => unit.domainId === domainId && !unit.id);
  if (grants.length === 0 || grants.some(grant => grant.rbacAccessId === rbacAccessId)) return panel;
  return { ...panel, dataSource: { ...panel.dataSource, rbacAccessId: grants[0]!.rbacAccessId } };
}
