import type { TFunction } from 'i18next';
import type { K8sBill, K8sGroupBy } from '#page/api/K8sService.ts';
import { primaryKey } from './groupKeys.ts';
import { resourceKeyOf } from './scope/resourceKeyOf.ts';

/** Cost rows of one name, added up. */
export interface K8sBillGroup {
  label: string;
  /** Of the cloud product, where products group. */
  code: string;
  /** Workloads' shares of resources, each counted once however many rows it has. */
  count: number;
  price: number;
  invoiceCurr: number;
  invoicePrev: number;
  coupon: number;
  paymentCurr: number;
  paymentPrev: number;
}

function identityOf(row: K8sBill): string {
  const { clusterId, namespace, workloadKind, workload, category, product, isIdle } = row;
  const resource = resourceKeyOf(row);
  return [clusterId, namespace, workloadKind, workload, category, product, resource, isIdle ? '1' : '0'].join('|');
}

/**
 * Whether the rows can be compared with the period before. In several periods each row is compared with another one,
 * and the sum of these changes means nothing.
 */
export const isOnePeriod = (rows: readonly K8sBill[]): boolean =>
  rows.every(({ timestamp }) => timestamp === rows[0]!.timestamp);

/** Groups by payment, largest first. A row without a key belongs to none. */
export function buildGroupsByKey(
  rows: readonly K8sBill[],
  keyOf: (row: K8sBill) => string,
  codeOf?: (row: K8sBill) => string,
): K8sBillGroup[] {
  const groups = new Map<string, { group: K8sBillGroup; seen: Set<string> }>();
  for (const row of rows) {
    const label = keyOf(row);
    if (!label) continue;
    let known = groups.get(label);
    if (!known) groups.set(label, (known = { group: emptyGroup(label, codeOf?.(row) ?? ''), seen: new Set() }));
    const { group, seen } = known;
    group.count = seen.add(identityOf(row)).size;
    group.price += row.price?.total ?? 0;
    group.invoiceCurr += row.invoice?.curr?.total ?? 0;
    group.invoicePrev += row.invoice?.prev?.total ?? 0;
    group.coupon += row.coupon?.total ?? 0;
    group.paymentCurr += row.payment?.curr?.total ?? 0;
    group.paymentPrev += row.payment?.prev?.total ?? 0;
  }
  return Array.from(groups.values(), ({ group }) => group).sort((one, other) => other.paymentCurr - one.paymentCurr);
}

const emptyGroup = (label: string, code: string): K8sBillGroup => ({
  label,
  code,
  count: 0,
  price: 0,
  invoiceCurr: 0,
  invoicePrev: 0,
  coupon: 0,
  paymentCurr: 0,
  paymentPrev: 0,
});

/** The groups that the page's grouping makes. */
export function buildBillGroups(
  rows: readonly K8sBill[],
  groupBy: K8sGroupBy,
  labelKey: string,
  t: TFunction<'k8s'>,
): K8sBillGroup[] {
  const codeOf = groupBy === 'product' ? (row: K8sBill) => row.product : undefined;
  return buildGroupsByKey(rows, row => primaryKey(row, groupBy, labelKey, t), codeOf);
}
