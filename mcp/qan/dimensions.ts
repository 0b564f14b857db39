import type { DimensionFilter, GroupKey, List } from '#common/billRecords.ts';
import { VTAG_UNASSIGNED_SENTINEL } from '#common/virtualTags.ts';
import type { EngineClient } from './engineClient.ts';

export interface Dimension {
  groupBy: string;
  groups?: List<GroupKey>;
  tags?: List<{ key: string; values?: List<string> }>;
}

interface VirtualTag {
  key: string;
  values?: List<{ value: string }>;
}

export const readVirtualTags = async (engine: EngineClient): Promise<VirtualTag[]> =>
  (await engine.read<{ list?: List<VirtualTag> }>('vt')).list ?? [];

interface Asked {
  start?: string | undefined;
  end?: string | undefined;
  accessId?: string | undefined;
}

/** By what an account's bills can be divided, with the values that have costs in a period. */
export async function readDimensions(
  engine: EngineClient,
  accountId: string,
  { start = '', end = '', accessId }: Asked,
): Promise<Dimension[]> {
  const body = { timePeriod: { start, end }, includes: { dimensions: [] } };
  const [{ groupDimList }, virtualTags] = await Promise.all([
    engine.query<{ groupDimList?: List<Dimension> }>(`prov/account/${accountId}/bill/dims`, body, accessId),
    // Whoever shares an account has tags of their own.
    accessId ? [] : readVirtualTags(engine),
  ]);
  const tags = virtualTags.map(({ key, values }) => ({ key, values: (values ?? []).map(({ value }) => value) }));
  const dimensions = (groupDimList ?? []).filter(({ groupBy }) => groupBy !== 'total' && groupBy !== 'vtag');
  return tags.length > 0 ? [...dimensions, { groupBy: 'vtag', tags }] : dimensions;
}

const COMPARE = 'Compare with what qan_bill_dims lists: filters take a key, not what it is alsoCalled';

/** A value that the bills write otherwise must not pass for something that cost nothing, alone or beside others. */
export async function misspelt(
  engine: EngineClient,
  accountId: string,
  found: readonly unknown[],
  asked: Asked & { filters: readonly DimensionFilter[]; tag?: DimensionFilter | undefined },
): Promise<{ nothingMatches?: string; notFound?: string }> {
  const filters = [...asked.filters, ...(asked.tag ? [{ ...asked.tag, key: `tag::${asked.tag.key}` }] : [])];
  if (found.length === 0) return filters.length > 0 ? { nothingMatches: `The filters leave nothing. ${COMPARE}` } : {};
  const several = filters.filter(({ values }) => values.length > 1);
  if (several.length === 0) return {};
  // What was found is right without it.
  const dimensions = await readDimensions(engine, accountId, asked).catch(() => []);
  const missing = several.flatMap(({ key, values }) => {
    const [groupBy, tag] = key.split('::');
    const { groups, tags } = dimensions.find(dimension => dimension.groupBy === groupBy) ?? {};
    const known = tag ? tags?.find(each => each.key === tag)?.values : groups?.map(group => group.key);
    return known ? values.filter(value => value !== VTAG_UNASSIGNED_SENTINEL && !known.includes(value)) : [];
  });
  return missing.length > 0 ? { notFound: `No costs are written as "${missing.join('", "')}". ${COMPARE}` } : {};
}
