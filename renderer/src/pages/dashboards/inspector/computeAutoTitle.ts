/*
 * Builds a title from the parts that matter for the kind of data, and gives it only when all of
 * them are there.
 */
import type { TFunction } from 'i18next';
import type { PanelDataKind, PanelDataSource } from '../panelDataSource.ts';
import { breakdownLabel } from '../sources/breakdownLabel.ts';

/** Names a panel after what it shows; "" while too little is chosen for that. */
export function computeAutoTitle(t: TFunction<'bills'>, accountName: string, source: PanelDataSource): string {
  const { type, groupBy, metric, serviceName, chargeItemName } = source;
  const amount = t(metric === 'invoice' ? 'dashboard.metric.invoice' : 'dashboard.metric.payment');
  // Functions, so that only the parts of the chosen kind are worked out.
  const titles: Partial<Record<PanelDataKind, () => (string | undefined)[]>> = {
    pBills: () => [t('dashboard.dataTypeLabel.pBills'), breakdownLabel(t, groupBy || 'total')],
    dBills: () => [t('dashboard.dataTypeLabel.dBills'), breakdownLabel(t, groupBy || 'total')],
    vIzoze: () => [accountName, t('dashboard.dataTypeLabel.vIzoze'), amount],
    chargeItemBills: () => [accountName, serviceName, amount],
    chargeItemUsage: () => [accountName, serviceName, chargeItemName],
    chargeItemUsageGroup: () => [accountName, serviceName, t('dashboard.usage')],
  };
  const parts = titles[type]?.();
  // With "prod-main", "CDN" and an empty charge item there is no title at all, rather than
  // "prod-main · CDN". A kind without an entry gives "" too.
  return parts?.every(Boolean) ? parts.join(' · ') : '';
}
