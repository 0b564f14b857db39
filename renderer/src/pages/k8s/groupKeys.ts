import type { TFunction } from 'i18next';
import type { K8sBill, K8sGroupBy, K8sGroupedTrendPoint } from '#page/api/K8sService.ts';

const NO_NAME = '—';

/** Costs that all namespaces of a cluster share. */
const SHARED_NAMESPACE = '__shared__';

/** Texts that were looked up: there may be tens of thousands of rows, and a look-up costs more than all else done with one. */
const lookedUp = new WeakMap<TFunction<'k8s'>, Map<string, string>>();

function text(t: TFunction<'k8s'>, key: string): string {
  let texts = lookedUp.get(t);
  if (!texts) lookedUp.set(t, (texts = new Map()));
  let found = texts.get(key);
  if (found === undefined) texts.set(key, (found = t(key, { defaultValue: '' })));
  return found;
}

/** The name of a cloud product; its code where it has none here. */
export const productLabel = (code: string, t: TFunction<'k8s'>) =>
  (code && text(t, `product.${code}`)) || code || NO_NAME;

export const idleLabel = (t: TFunction<'k8s'>) => text(t, 'composition.idleLabel');
export const noLabel = (t: TFunction<'k8s'>) => text(t, 'composition.noLabel');

export const namespaceLabel = (namespace: string, t: TFunction<'k8s'>) =>
  namespace === SHARED_NAMESPACE ? text(t, 'composition.sharedLabel') : namespace || NO_NAME;

/** The group that a row belongs to. */
export function primaryKey(row: K8sBill, groupBy: K8sGroupBy, labelKey: string, t: TFunction<'k8s'>): string {
  if (groupBy === 'product') return productLabel(row.product, t);
  if (row.isIdle) return idleLabel(t);
  if (groupBy === 'label') return (labelKey && row.labels?.[labelKey]) || noLabel(t);
  return namespaceLabel(row.namespace, t);
}

/** What a row is within its group. */
export function secondaryKey(row: K8sBill, groupBy: K8sGroupBy, t: TFunction<'k8s'>): string {
  if (row.isIdle) return idleLabel(t);
  return groupBy === 'product' ? namespaceLabel(row.namespace, t) : productLabel(row.product, t);
}

/** The group of a trend's point, named like that of a row. */
export function trendGroupName({ groupKey }: K8sGroupedTrendPoint, groupBy: K8sGroupBy, t: TFunction<'k8s'>): string {
  if (groupKey === '__idle__') return idleLabel(t);
  if (groupKey === '__nolabel__') return noLabel(t);
  if (groupBy === 'product') return productLabel(groupKey, t);
  return groupBy === 'namespace' ? namespaceLabel(groupKey, t) : groupKey || NO_NAME;
}

/** What a trend's point is within its group. */
export function trendItemName({ subKey }: K8sGroupedTrendPoint, groupBy: K8sGroupBy, t: TFunction<'k8s'>): string {
  if (subKey === '__idle__') return idleLabel(t);
  return groupBy === 'product' ? namespaceLabel(subKey, t) : productLabel(subKey, t);
}
