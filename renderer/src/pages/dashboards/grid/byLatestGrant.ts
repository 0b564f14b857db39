import { isSame } from '#page/api/isSame.ts';
import type { SharedScopes } from '#page/billParts/scope/sharedScopes.ts';
import type { DashboardPanel } from '../DashboardPanel.ts';
import { isOfOneAccount } from '../panelDataSource.ts';
import { grantedPartOf } from '../sources/usePanelAccounts.ts';

/**
 * The panel as the user can read it: what was shared anew has another grant than the one that is stored. A panel of one part
 * never shows another part's costs in its place.
 */
export function byLatestGrant(panel: DashboardPanel, { accounts, units }: SharedScopes): DashboardPanel {
  const { type, accountId, domainId, rbacAccessId, grantedPart } = panel.dataSource;
  if (!rbacAccessId) return panel;
  const ofAccount = accounts.filter(account => account.accountId === accountId);
  const grants = isOfOneAccount(type) ? ofAccount : units.filter(unit => unit.domainId === domainId && !unit.id);
  if (grants.some(grant => grant.rbacAccessId === rbacAccessId)) return panel;
  const alike = ofAccount.find(account => isSame(grantedPartOf(account), grantedPart));
  // Of what was shared as a whole the only part is shown, which the panel then names.
  const only = grantedPart || ofAccount.length > 1 ? undefined : ofAccount[0];
  const next = isOfOneAccount(type) ? (alike ?? only) : grants[0];
  return next ? { ...panel, dataSource: { ...panel.dataSource, rbacAccessId: next.rbacAccessId } } : panel;
}
