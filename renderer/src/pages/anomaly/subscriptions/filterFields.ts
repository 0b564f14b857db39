import type { DimensionFilter, GroupKey } from '#common/billRecords.ts';
import type { GroupDimension } from '#page/api/accountBillCalls.ts';

export interface FilterField {
  key: string;
  groups: GroupKey[];
}

/**
 * What a subscription can be limited by. Limits by what no bill is divided by, such as a virtual tag, have their place as
 * well: nobody could see or lift them otherwise.
 */
export function filterFields(dims: readonly GroupDimension[], filters: readonly DimensionFilter[]): FilterField[] {
  const listed = dims
    .filter(({ groupBy }) => !['tag', 'total'].includes(groupBy))
    .map(({ groupBy: key, groups }) => ({ key, groups: groups ?? [] }));
  const others = filters.filter(({ key }) => !listed.some(field => field.key === key));
  return [
    ...listed,
    ...others.map(({ key, values }) => ({ key, groups: values.map(value => ({ key: value, desc: '' })) })),
  ];
}
