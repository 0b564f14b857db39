import type { K8sBill } from '#page/api/K8sService.ts';
import { buildGroupsByKey, type K8sBillGroup } from '../billGroups.ts';
import { resourceKeyOf } from '../scope/resourceKeyOf.ts';

/** Where in the cloud's bill a cost comes from. */
interface CloudDimensions {
  service: string;
  region: string;
  chargeType: string;
  costUnit: string;
}

export type K8sDimensionRow = K8sBillGroup & CloudDimensions;
export type K8sResourceRow = K8sDimensionRow & { resourceId: string };

type Dims = NonNullable<K8sBill['dims']>;

function cloudDimensions(
  dims: Dims | null | undefined,
  textOf: (dim: Dims[number]) => string,
  unallocated: string,
): CloudDimensions {
  const find = (key: string) => {
    const dim = dims?.find(each => each.key === key);
    return dim && textOf(dim);
  };
  return {
    service: find('service') || '—',
    region: find('region') || '—',
    chargeType: find('chargeType') || '—',
    costUnit: find('costUnit') || unallocated,
  };
}

/** One row for each cloud resource. Not all cost rows of a resource tell where it belongs. */
export function resourceRows(bills: readonly K8sBill[], unallocated: string): K8sResourceRow[] {
  const dimsByResource = new Map<string, Dims>();
  for (const bill of bills) {
    const key = resourceKeyOf(bill);
    if (bill.dims?.length && !dimsByResource.has(key)) dimsByResource.set(key, bill.dims);
  }
  return buildGroupsByKey(bills, resourceKeyOf).map(group => ({
    ...group,
    resourceId: group.label,
    ...cloudDimensions(dimsByResource.get(group.label), ({ name, code }) => name || code, unallocated),
  }));
}

/** One row for each combination of cloud dimensions, the most expensive first. */
export function dimensionRows(bills: readonly K8sBill[], unallocated: string): K8sDimensionRow[] {
  const keyOf = ({ dims }: K8sBill) => JSON.stringify(cloudDimensions(dims, ({ name }) => name, unallocated));
  return buildGroupsByKey(bills, keyOf).map(group => ({ ...group, ...(JSON.parse(group.label) as CloudDimensions) }));
}
