import type { BillIncludes } from '#common/billRecords.ts';
import { defaultParams } from '#common/defaultParams.ts';
import type { Queries } from '../database.ts';
import { addRecord, listRecords, removeRecords } from '../records.ts';
import type { AlgoParams, ChargeType } from './judge.ts';

/** Whose parameters: an account, or a cost centre under a ruleset; by what it is grouped, and how it is filtered. */
export type ParamsScope = { scope: string; groupBy: string; filters: string };

export const accountScope = (
  accountId: string,
  groupBy: string,
  includes: Partial<BillIncludes> | undefined,
): ParamsScope => ({
  scope: accountId,
  groupBy,
  filters: JSON.stringify([includes?.dimensions ?? [], includes?.tag?.key ? includes.tag : null]),
});

/** The whole scope goes by "" and by a name of its own. */
export const groupOf = (groupKey: string) => (groupKey.startsWith('All Groups(') ? '' : groupKey);

const everyGroup = '*';

/** How each group of a scope is judged; "" is the whole of it, which doesn't hang on what its costs are grouped by. */
export async function readParams(
  queries: Queries,
  { groupBy, ...scope }: ParamsScope,
): Promise<(group: string) => AlgoParams> {
  const stored = await listRecords(queries, 'anomalyParams', { having: scope });
  const find = (group: string, chargeType: ChargeType) =>
    stored.find(
      ({ data }) =>
        data.group === group && data.chargeType === chargeType && (group === '' || data.groupBy === groupBy),
    )?.data.params;
  const of = <Type extends ChargeType>(group: string, chargeType: Type): AlgoParams[Type] => ({
    ...defaultParams[chargeType],
    ...(find(group, chargeType) ?? (group && find(everyGroup, chargeType))),
  });
  return group => ({ onDemand: of(group, 'onDemand'), subscription: of(group, 'subscription') });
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
