import { type DashboardPanel, UNNAMED_PANEL } from '../DashboardPanel.ts';
import type { TFunction } from 'i18next';
import { isOfOneAccount, isOfOneService, type PanelDataKind, type PanelDataSource } from '../panelDataSource.ts';
import { breakdownLabel } from '../sources/breakdownLabel.ts';

/** Whether a name is one of a title's parts; it may consist of several itself. */
export const isNamedIn = (title: string, name: string): boolean => ` · ${title} · `.includes(` · ${name} · `);

/** Names a panel after what it shows; "" while too little is chosen for that. */
export function computeAutoTitle(t: TFunction<'bills'>, accountName: string, source: PanelDataSource): string {
  const { type, groupBy, metric, serviceName, chargeItemName } = source;
  const amount = t(metric === 'invoice' ? 'dashboard.metric.invoice' : 'dashboard.metric.payment');
  const titles: Partial<Record<PanelDataKind, () => (string | undefined)[]>> = {
    pBills: () => [t('dashboard.dataTypeLabel.pBills'), breakdownLabel(t, groupBy || 'total')],
    dBills: () => [t('dashboard.dataTypeLabel.dBills'), breakdownLabel(t, groupBy || 'total')],
    vIzoze: () => [accountName, t('dashboard.dataTypeLabel.vIzoze'), amount],
    chargeItemBills: () => [accountName, serviceName, amount],
    chargeItemUsage: () => [accountName, serviceName, chargeItemName],
    chargeItemUsageGroup: () => [accountName, serviceName, t('dashboard.usage')],
  };
  const parts = titles[type]?.();
  return parts?.every(Boolean) ? parts.join(' · ') : '';
}

/**
 * What a panel is called. Its own title was made when it was set up, by somebody whose language it has: it is made anew only
 * where its account goes by another name since.
 */
export function shownTitle(t: TFunction<'bills'>, panel: DashboardPanel, accountName: string | undefined): string {
  const { title, titleAuto, dataSource } = panel;
  if (!titleAuto || !accountName || title === UNNAMED_PANEL || title.startsWith(`${accountName} · `)) return title;
  return (isOfOneAccount(dataSource.type) && computeAutoTitle(t, accountName, dataSource)) || title;
}

/**
 * What a panel shows where its title names another account or service. A title that was typed or came with a template stays
 * as it is, also when the panel turns to something else. `isMixed`: other panels beside it show other costs, so that "Total
 * cost" alone could be anybody's.
 */
export function otherThanTitled(
  t: TFunction<'bills'>,
  { title, dataSource: { type, accountId, serviceName } }: DashboardPanel,
  accounts: readonly { id: string; name: string }[],
  isMixed: boolean,
): string[] {
  const isNamed = ({ name }: { name: string }) => title.startsWith(`${name} · `);
  const own = isOfOneAccount(type) ? accounts.find(({ id }) => id === accountId) : undefined;
  const shown = isOfOneAccount(type) ? own?.name : t(`dashboard.dataTypeLabel.${type}`);
  const isOther = !(own && isNamed(own)) && accounts.some(isNamed);
  const isUntold = isMixed && !title.toLowerCase().includes(shown?.toLowerCase() ?? '');
  const namesService = !!serviceName && isNamedIn(title, serviceName);
  const told = [
    (isOther || isUntold) && shown,
    isOfOneService(type) ? !namesService && serviceName : namesService && t(`dashboard.dataTypeLabel.${type}`),
  ];
  return [...new Set(told.flatMap(text => text || []))];
}
