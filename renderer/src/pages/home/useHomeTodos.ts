import { useQueries } from '@tanstack/react-query';
import { useTranslation } from 'react-i18next';
import { pathTo } from '#common/pathTo.ts';
import { formatCurrency } from '#common/money.ts';
import { monthBefore } from '#common/period.ts';
import { AllocationService } from '#page/api/AllocationService.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { recentJobsQuery } from '#page/api/recentJobsQuery.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { useRead } from '#page/api/useRead.ts';
import { useShortMonth } from '#page/components/useShortMonth.ts';
import { useCurrentMonth } from '#page/components/useToday.ts';
import type { HomeTodo } from './HomeTodo.ts';
import { failedSyncs } from './homeTodos.ts';
import { needsAllocation, type OrgProgress, orgProgress, unallocatedPercent } from './orgProgress.ts';
import { OUR_YEARS } from '#page/components/longDates.ts';

/** Name and provider type of each account, by its id. */
export type AccountMap = ReadonlyMap<string, { name: string; type: string }>;

export interface TodoList {
  items: HomeTodo[];
  loading: boolean;
  error: string | null;
  retry: () => void;
}

/** So many organisations are looked at. */
const ORGANISATIONS = 5;

async function readProgress(domainId: string): Promise<OrgProgress | null> {
  const rulesets = requireQuerySuccess(await BillsService.listRuleset(domainId));
  const ruleset = rulesets.data?.list?.[0];
  if (!ruleset) return null;
  const answer = requireQuerySuccess(await AllocationService.progress(domainId, ruleset.id));
  return orgProgress(answer.data ?? {});
}

export function useAllocationTodos(domains: ReturnType<typeof useOwnDomains>): TodoList {
  const { t } = useTranslation('home');
  const shortMonth = useShortMonth();
  const month = useCurrentMonth();
  const examined = (domains.data ?? []).slice(0, ORGANISATIONS);
  const queries = useQueries({
    queries: examined.map(({ id }) => ({
      queryKey: ['home', 'orgProgress', id],
      queryFn: () => readProgress(id),
    })),
  });
  const items = examined.flatMap(({ id, name }, index): HomeTodo[] => {
    const progress = queries[index]?.data;
    if (!needsAllocation(progress)) return [];
    const amount = formatCurrency(progress.left, progress.currency);
    return [
      {
        key: id,
        kind: 'allocation',
        title: name,
        status: t('todo.unallocatedStatus', { percent: unallocatedPercent(progress) }),
        desc: t('todo.allocationScope', { month: shortMonth(`${progress.month || monthBefore(month)}-01`) }),
        to: pathTo`/allocation/domain/${id}`,
        ask: t('ask.unallocated', { org: name, amount }),
      },
    ];
  });
  const failed = queries.filter(query => query.isError);
  return {
    items,
    loading: domains.loading || queries.some(query => query.isLoading),
    error: domains.error ?? (failed[0] ? (errorMessage(failed[0].error) ?? t('common:state.loadFailed')) : null),
    retry: () => {
      if (domains.error) void domains.refresh();
      for (const query of failed) void query.refetch();
    },
  };
}

/**
 * Another's words within a question of the user's. The agent may open an address that the user wrote: those in here are
 * parted by a sign that nobody sees.
 */
const asQuoted = (text: string) => text.replace(/[./](?=\w)/g, '$&\u2060');

export const useRecentJobs = () => useRead(recentJobsQuery);

export function useSyncTodos(jobs: ReturnType<typeof useRecentJobs>, accounts: AccountMap): TodoList {
  const { t, i18n } = useTranslation('home');
  const { active, recent } = jobs.data?.data ?? {};
  const items = failedSyncs(active ?? [], recent ?? []).map(({ accountId, error, updatedAt }): HomeTodo => {
    const account = accounts.get(accountId);
    const name = account?.name ?? accountId;
    return {
      key: accountId,
      kind: 'sync',
      title: t('todo.syncFailed', { account: name }),
      desc: error || (updatedAt && new Date(updatedAt).toLocaleString(i18n.language, OUR_YEARS)),
      ...(account && { account: account.type, accountName: account.name }),
      to: '/sync',
      ask: t('ask.syncFailed', { account: name, error: asQuoted(error) }),
    };
  });
  return { items, loading: jobs.loading, error: jobs.error, retry: () => void jobs.refresh() };
}
