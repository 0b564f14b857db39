import { useState } from 'react';
import { type MergedGroupRow, mergeGroupRows } from '#common/allocationRows.ts';
import type { UBillAccount } from '#common/billRecords.ts';
import { groupKeyLabel } from '#common/groupKeyLabel.ts';
import { granularityOf } from '#common/segments.ts';
import { askEach } from '#common/askEach.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { type AllocationScope, periodsOf } from './AllocationScope.ts';
import { useRequestTimestamps } from './RequestTimestamps.ts';

/** How each account is divided: a list of rows for each of them, in their order. */
export function useAllocatedRows(accounts: readonly UBillAccount[], scope: AllocationScope) {
  const { domainId, unitId = '', rulesetId, currency } = scope;
  const { rbacAccessId } = useGrant();
  const timestamps = useRequestTimestamps(periodsOf(scope));
  const [done, setDone] = useState(0);
  const asked = accounts.map(({ accountId, mountPoint }) => ({ accountId, mountPointId: mountPoint?.id ?? '' }));

  const read = useAsyncData<MergedGroupRow[][]>(
    async ({ signal }) => {
      setDone(0);
      const questions = asked.flatMap((account, at) => timestamps.map(timestamp => ({ account, at, timestamp })));
      const ask = async ({ account, timestamp }: (typeof questions)[number], ended: AbortSignal) => {
        const granularity = granularityOf(timestamp);
        const request = { rulesetId, granularity, ...account, timestamp, toCurrency: currency };
        const answer = await BillsService.listUBillAccountGroupRows(domainId, unitId, request, rbacAccessId, ended);
        return (answer.data?.dataPlane?.list ?? []).map(row => ({ month: timestamp, row }));
      };
      const answers = await askEach(questions, ask, { signal, onProgress: setDone });
      return asked.map((_, at) => mergeGroupRows(answers.filter((_rows, index) => questions[index]!.at === at).flat()));
    },
    [domainId, unitId, rulesetId, currency, asked, timestamps, rbacAccessId],
    {
      enabled: domainId !== '' && rulesetId !== '' && accounts.length > 0,
      name: ['dbill', 'accountRows'],
    },
  );
  return { ...read, done, total: accounts.length * timestamps.length };
}

interface RowChoice {
  /** Keeps the rows of one group of the account. */
  defaultGroupKey?: string | undefined;
  /** Keeps the rows of which somebody bears a part. */
  onlyMapped?: boolean | undefined;
}

export function chooseRows(
  rows: readonly MergedGroupRow[],
  { isResourceMapping }: UBillAccount,
  { defaultGroupKey, onlyMapped }: RowChoice,
): MergedGroupRow[] {
  const group = isResourceMapping ? '' : defaultGroupKey;
  return rows.filter(
    ({ coverage, dims }) =>
      (!onlyMapped || isMapped(coverage)) &&
      (!group || dims?.some(({ groupKey }) => groupKeyLabel(groupKey) === group)),
  );
}

/** One of thousands of resources may be all that a cost centre bears: however small its part is, it counts. */
export const isMapped = (coverage = 0): boolean => coverage > 0;
