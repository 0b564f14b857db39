import { useQueries } from '@tanstack/react-query';
import { AllocationService, type BoundAccount } from '#page/api/AllocationService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { oneOfMany } from '#page/api/oneOfMany.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { basisOf } from '../basis/basisLabel.ts';
import { resourceCountsKey, resourceMonth, useLatestResourceMonth } from '../months/resourceMonth.ts';

export interface RowProgress {
  loading: boolean;
  /** None before an answer, and for an account without rows. */
  percent: number | undefined;
  unassigned: number;
}

/** How far each account is divided. Nothing but counts is asked for. */
export function useAccountProgress(
  domainId: string,
  rulesetId: string,
  accounts: readonly BoundAccount[],
): { progress: RowProgress[]; failure: unknown } {
  const month = useLatestResourceMonth();
  return useQueries({
    queries: accounts.map(account => {
      const { accountId, rbacAccessId } = account;
      if (basisOf(account) === 'resource') {
        return {
          queryKey: resourceCountsKey({ domainId, rulesetId }, account, month),
          queryFn: ({ signal }) =>
            oneOfMany(() => resourceMonth(accountId, rbacAccessId, { domainId, rulesetId }, month), signal),
        };
      }
      const request = { accountId, rbacAccessId, month: '', scope: { paginator: { page: 1, pageSize: 1 } } };
      return {
        queryKey: qk.allocation.combos(domainId, rulesetId, request),
        queryFn: async ({ signal }) =>
          requireQuerySuccess(
            await oneOfMany(() => AllocationService.listCombos(domainId, rulesetId, request), signal),
          ),
      };
    }),
    combine: results => ({
      progress: results.map(({ data, isLoading }): RowProgress => {
        const { count, unassigned } = countsOf(data);
        return {
          loading: isLoading,
          percent: count > 0 ? ((count - unassigned) / count) * 100 : undefined,
          unassigned,
        };
      }),
      // An account without an answer looks like one that has nothing to divide.
      failure: results.find(({ data, error }) => error && !data)?.error,
    }),
  });
}

type Answer = Awaited<ReturnType<typeof resourceMonth>> | Awaited<ReturnType<typeof AllocationService.listCombos>>;

function countsOf(answer: Answer | undefined): { count: number; unassigned: number } {
  if (answer && 'assigned' in answer) {
    return { count: answer.total, unassigned: Math.max(0, answer.total - answer.assigned) };
  }
  return { count: answer?.data?.count ?? 0, unassigned: answer?.data?.unassigned ?? 0 };
}
