import type { BillIncludes, DimensionFilter } from '#common/billRecords.ts';
import { defaultParams } from '#common/defaultParams.ts';
import type { Queries } from '../database.ts';
import { addRecord, changeRecord, listRecords, removeRecords } from '../records.ts';
import type { AlgoParams, ChargeType } from './judge.ts';

/** Whose parameters: an account, or a cost centre under a ruleset; by what it is grouped, and how it is filtered. */
export type ParamsScope = { scope: string; groupBy: string; filters: string };

const filtersOf = (includes?: Partial<BillIncludes>) =>
  JSON.stringify([includes?.dimensions ?? [], includes?.tag?.key ? includes.tag : null]);

const unfiltered = filtersOf();

type Filters = [dimensions: DimensionFilter[], tag: DimensionFilter | null];
const parsed = (filters: string) => JSON.parse(filters || unfiltered) as Filters;

/** Changes for which filtered costs parameters are kept; those of costs that can't be chosen any more go. */
export async function changeParamsFilters(
  queries: Queries,
  change: (dimensions: DimensionFilter[]) => DimensionFilter[] | undefined,
): Promise<void> {
  for (const { id, data } of await listRecords(queries, 'anomalyParams')) {
    const [dimensions, tag] = parsed(data.filters);
    const changed = change(dimensions);
    if (!changed) await removeRecords(queries, 'anomalyParams', [id]);
    else if (changed !== dimensions) {
      await changeRecord(queries, 'anomalyParams', id, { filters: JSON.stringify([changed, tag]) });
    }
  }
}

export const accountScope = (
  accountId: string,
  groupBy: string,
  includes: Partial<BillIncludes> | undefined,
): ParamsScope => ({ scope: accountId, groupBy, filters: filtersOf(includes) });

/** The whole scope goes by "" and by a name of its own. */
export const groupOf = (groupKey: string) => (groupKey.startsWith('All Groups(') ? '' : groupKey);

/** Costs without a region, say: they are a group of their own, not the whole. */
export const paramsGroup = (groupKey: string) => groupOf(groupKey || ' ');

const everyGroup = '*';

/** The group that is left where a filter lets a single value through. */
function onlyGroup(filters: string) {
  const [dimensions, tag] = parsed(filters);
  const [only, ...others] = [...dimensions, ...(tag ? [{ ...tag, key: `tag::${tag.key}` }] : [])];
  const isOne = only?.values?.length === 1 && others.length === 0;
  return isOne ? { groupBy: only.key, group: paramsGroup(only.values[0]!) } : undefined;
}

/**
 * How each group of a scope is judged; "" is the whole of it, which doesn't hang on what its costs are grouped by. Filtered
 * costs are judged like the same ones without a filter, until they have parameters of their own.
 */
export async function readParams(
  queries: Queries,
  { scope, groupBy, filters }: ParamsScope,
): Promise<(group: string) => AlgoParams> {
  const stored = await listRecords(queries, 'anomalyParams', { having: { scope } });
  return group => {
    const same = (!group && onlyGroup(filters)) || { groupBy, group };
    const places = [
      { filters, groupBy, group },
      { filters, groupBy, group: everyGroup },
      { filters: unfiltered, ...same },
      { filters: unfiltered, ...same, group: everyGroup },
    ];
    const of = <Type extends ChargeType>(chargeType: Type): AlgoParams[Type] => {
      const [nearest] = places.flatMap(place =>
        stored.filter(
          ({ data }) =>
            data.chargeType === chargeType &&
            data.filters === place.filters &&
            data.group === place.group &&
            (data.group === '' || data.groupBy === place.groupBy),
        ),
      );
      return { ...defaultParams[chargeType], ...nearest?.data.params };
    };
    return { onDemand: of('onDemand'), subscription: of('subscription') };
  };
}

export async function saveParams(
  queries: Queries,
  { groupBy, ...scope }: ParamsScope,
  { group, chargeType, params, applyToAll }: ParamsChange,
): Promise<void> {
  const stored = await listRecords(queries, 'anomalyParams', { having: { ...scope, chargeType } });
  const groups = applyToAll ? ['', everyGroup] : [group];
  const replaced = stored.filter(
    ({ data }) => (data.group === '' || data.groupBy === groupBy) && (applyToAll || groups.includes(data.group)),
  );
  await removeRecords(
    queries,
    'anomalyParams',
    replaced.map(({ id }) => id),
  );
  for (const each of groups) {
    await addRecord(queries, 'anomalyParams', { ...scope, groupBy, group: each, chargeType, params });
  }
}

export type ParamsChange = {
  group: string;
  chargeType: ChargeType;
  params: Record<string, unknown>;
  applyToAll: boolean;
};
