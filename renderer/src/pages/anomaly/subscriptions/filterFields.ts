import type { DimensionFilter, GroupKey } from '#common/billRecords.ts';
import type { GroupDimension } from '#page/api/accountBillCalls.ts';

export interface FilterField {
  key: string;
  groups: GroupKey[];
}

/**
 * What a subscription can be limited by. Limits that no bill knows any more, and those by a virtual tag, have their place
 * as well: nobody could see or lift them otherwise.
 */
export function filterFields(dims: readonly GroupDimension[], filters: readonly DimensionFilter[]): FilterField[] {
  const fields = dims
    .filter(({ groupBy }) => !['tag', 'total'].includes(groupBy))
    .map(({ groupBy: key, groups }) => ({ key, groups: (groups ?? []).filter(group => group.key !== 'total') }));
  for (const { key, values } of filters) {
    let field = fields.find(each => each.key === key);
    if (!field) fields.push((field = { key, groups: [] }));
    const known = new Set(field.groups.map(group => group.key));
    field.groups.push(...values.filter(value => !known.has(value)).map(value => ({ key: value, desc: '' })));
  }
  return fields;
}
