import type { GroupDimension } from './accountBillCalls.ts';

/** Everything that an account's bill can be grouped by, one entry for each tag key. */
export function buildGroupByOptions(dimensions: readonly GroupDimension[]): string[] {
  return dimensions.flatMap(({ groupBy, tags }) =>
    groupBy === 'tag' ? (tags ?? []).map(({ key }) => `tag::${key}`) : [groupBy],
  );
}
