import { hash } from 'node:crypto';
import type { Dimension } from '#common/billRecords.ts';
import { rowDimensions } from '../bills/accountBills.ts';
import { dimensionOf, type Item } from '../bills/items.ts';
import type { Stored } from '../records.ts';
import type { Binding } from './rules.ts';

/** What an account is divided by. */
export type Layout = {
  /** The dimension whose values are the groups of the bill. */
  groupBy: string;
  /** The dimensions that make a row. */
  dims: string[];
  dimsOf: (item: Item) => Dimension[];
  /** The row that an item belongs to. */
  rowOf: (item: Item) => string;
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
      // Also what has no value of the tag: somebody must bear it.
      const keys = dimensions.map(({ dimension }) => dimension(item).key);
      return hash('sha1', keys.join('\u0000'), 'base64url');
    },
  };
}
