import { isVtagGroupBy } from '#common/virtualTags.ts';

const ORDER = [
  'service',
  'service_code',
  'productDetail',
  'product_detail',
  'productFamily',
  'product_family',
  'region',
  'region_code',
  'costUnit',
  'cost_unit',
  'owner',
  'owner_id',
  'account',
  'chargeType',
  'pay_mode',
  'payment_type',
];
const HIDDEN = new Set(['total', 'tag', 'vtag']);

/** The dimensions of resources that get a column: what tells most first, the rest by name. */
export function shownDimensions(names: readonly string[]): string[] {
  const place = (name: string) => ORDER.indexOf(name) + 1 || Infinity;
  return names
    .filter(name => !HIDDEN.has(name) && !isVtagGroupBy(name))
    .sort((one, other) => {
      const [a, b] = [place(one), place(other)];
      return a === b ? one.localeCompare(other) : a - b;
    });
}
