import { hash } from 'node:crypto';
import type { Dimension } from '#common/billRecords.ts';
import { rowDimensions } from '../bills/accountBills.ts';
import { dimensionOf, unassigned, type Item } from '../bills/items.ts';
import type { Stored } from '../records.ts';
import type { Binding } from './rules.ts';

/** What an account is divided by. */
export type Layout = {
  /** The dimension whose values are the groups of the bill. */
  groupBy: string;
  /** The dimensions that make a row. */
  dims: string[];
  dimsOf: (item: Item) => Dimension[];
  /** The row that an item belongs to; none for costs that this basis leaves out. */
  rowOf: (item: Item) => string | undefined;
};

export function layoutOf(account: Stored<'account'>, { mode, key }: Pick<Binding, 'mode' | 'key'>): Layout {
  const tag = mode === 'tag' || mode === 'vtag' ? `${mode}::${key}` : undefined;
  const dims = [...(tag ? [tag] : []), ...rowDimensions(account)];
  const dimensions = dims.map(name => ({ name, dimension: dimensionOf(name) }));
  const dimsOf = (item: Item) =>
    dimensions.map(({ name, dimension }) => ({ groupBy: name, groupKey: dimension(item) }));
  if (mode === 'resource') return { groupBy: 'total', dims, dimsOf, rowOf: item => item.mrn };
  return {
    groupBy: tag ?? 'service',
    dims,
    dimsOf,
    rowOf(item) {
      const keys = dimensions.map(({ dimension }) => dimension(item).key);
      // Without the cloud's tag there is nothing to divide by; a virtual tag's "N/A" is a value like others.
      if (mode === 'tag' && keys[0] === unassigned) return undefined;
      return hash('sha1', keys.join('\u0000'), 'base64url');
    },
  };
}
