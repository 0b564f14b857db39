import { keepPreviousData } from '@tanstack/react-query';
import { type ColumnFiltersState, functionalUpdate } from '@tanstack/react-table';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { jobListQuery } from '#page/api/jobListQuery.ts';
import { type AsyncJob, JOB_TYPES, type JobAccount, type JobListAnswer, JobService } from '#page/api/JobService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { requireQuerySuccess } from '#page/api/requireQuerySuccess.ts';
import { useRead } from '#page/api/useRead.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { DataTable } from '#page/components/table/DataTable.tsx';
import { DataTablePagination } from '#page/components/table/DataTablePagination.tsx';
import { DataTableToolbar } from '#page/components/table/DataTableToolbar.tsx';
import { isNarrowed } from '#page/components/table/isNarrowed.ts';
import { useLast } from '#page/components/table/useLast.ts';
import { useTableModel } from '#page/components/table/useTableModel.ts';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useTyped } from '#page/components/useTyped.ts';
import { JobConfirmation } from '../dialogs/JobConfirmation.tsx';
import { CompactJobList } from './CompactJobList.tsx';
import { jobColumns, type JobQuestion } from './jobColumns.tsx';
import { JobStepsPanel } from './JobStepsPanel.tsx';
import { jobTypeLabel } from './JobTypeIcon.tsx';

const POLL_MS = 5000;
const PAGE_SIZES = [10, 20, 50, 100];
const NO_JOBS: readonly AsyncJob[] = [];
const NO_ANSWER: JobListAnswer = {};

/** One page of the engine's jobs, as fresh as five seconds. */
export function JobTable({ accounts, compact }: { accounts: readonly JobAccount[]; compact: boolean }) {
  const { t } = useTranslation('sync');
  const [columnFilters, setColumnFilters] = useState<ColumnFiltersState>([]);
  const [search, setSearch] = useState('');
  const searchedType = onlyTypeLike(useTyped(search));
  const [pageSize, setPageSize] = useState(20);
  const [pageIndex, setPageIndex] = useKeyedState(JSON.stringify([columnFilters, searchedType]), 0);
  const pagination = { pageIndex, pageSize };
  const [question, setQuestion] = useState<JobQuestion | null>(null);

  const filterOf = (id: string) => (columnFilters.find(filter => filter.id === id)?.value ?? '') as string;
  const [accountId, jobState, jobType] = [filterOf('account'), filterOf('state'), filterOf('type')];
  const read = useRead({
    ...jobListQuery(accountId, jobState, jobType || searchedType, pageIndex, pageSize),
    refetchInterval: POLL_MS,
    placeholderData: keepPreviousData,
  });
  const answer = useLast(read.data?.data, NO_ANSWER);
  const listed = read.data?.data?.jobList ?? NO_JOBS;

  const query = normalizeSearchQuery(search);
  const matching = useMemo(
    () =>
      listed.filter(({ id, type }) => [id, type, jobTypeLabel(type)].some(text => text?.toLowerCase().includes(query))),
    [listed, query],
  );
  const elsewhere = useJobElsewhere(search.trim(), matching.length === 0 && !read.loading);
  const jobs = matching.length === 0 && elsewhere ? elsewhere : matching;
  // Each answer brings new jobs, but mostly the same choices. The columns depend on the choices alone, since new
  // columns draw every cell anew.
  const { accountList, jobTypeList, jobStateList } = answer;
  const columns = useMemo(() => {
    const known = accountList ?? [];
    const others = accounts.filter(({ id }) => !known.some(account => account.id === id));
    return jobColumns(t, { jobTypeList, jobStateList }, [...known, ...others], setQuestion);
  }, [t, accountList, jobTypeList, jobStateList, accounts, setQuestion]);

  const table = useTableModel<AsyncJob>({
    data: jobs,
    columns,
    getRowId: job => job.id,
    getRowCanExpand: () => true,
    enableSorting: false,
    manualFiltering: true,
    manualPagination: true,
    rowCount: answer.total ?? 0,
    autoResetPageIndex: false,
    state: { pagination, columnFilters },
    onPaginationChange: change => {
      const next = functionalUpdate(change, pagination);
      setPageIndex(next.pageIndex);
      setPageSize(next.pageSize);
    },
    onColumnFiltersChange: change => setColumnFilters(last => functionalUpdate(change, last)),
  });

  const toolbar = {
    search,
    onSearchChange: setSearch,
    searchPlaceholder: t('searchTasks'),
    enableFilters: true,
    onRefresh: read.reload,
    refreshSuccessMessage: t('refreshed'),
  };
  const emptyText = isNarrowed(table, search) ? t('common:state.noResults') : t('empty');
  const pager = (
    <DataTablePagination table={table} total={answer.total} pageSizeOptions={PAGE_SIZES} showRange={false} />
  );
  return (
    <section className="rounded-card border border-border bg-card">
      {compact ? (
        <>
          <div className="border-b border-rule py-1.5 pr-1.5 pl-3">
            <DataTableToolbar table={table} {...toolbar} />
          </div>
          {read.cause !== null && (
            <StatePanel variant="inline" kind="error" error={read.cause} onRetry={read.reload} className="px-4 py-3" />
          )}
          {read.loading && <LoadingState />}
          {!read.loading && read.cause === null && jobs.length === 0 && (
            <p className="px-4 py-8 text-center text-muted-foreground">{emptyText}</p>
          )}
          <CompactJobList rows={table.getRowModel().rows} onCancel={jobId => setQuestion({ kind: 'cancel', jobId })} />
          <div className="border-t border-rule px-3 py-2 sm:pl-4">{pager}</div>
        </>
      ) : (
        <DataTable
          table={table}
          toolbar
          {...toolbar}
          loading={read.loading}
          error={read.cause}
          emptyMessage={emptyText}
          onRowClick={row => row.toggleExpanded()}
          renderDetailPanel={({ row }) => (
            <div className="pr-4 pb-3 pl-13">
              <JobStepsPanel job={row.original} />
            </div>
          )}
          footer={pager}
        />
      )}
      {question && <JobConfirmation key={question.jobId} {...question} onClose={() => setQuestion(null)} />}
    </section>
  );
}

/** The one type that a search can only mean. The engine finds its jobs on all pages; other texts narrow the page on show. */
function onlyTypeLike(search: string): string {
  const query = normalizeSearchQuery(search);
  const found = JOB_TYPES.filter(type => [type, jobTypeLabel(type)].some(text => text.toLowerCase().includes(query)));
  return found.length === 1 ? found[0]! : '';
}

/** What a whole id looks like. */
const JOB_ID = /^(?=.*\d)[\w-]{8,}$/;

/** The job with an id that the page on show doesn't have. */
function useJobElsewhere(search: string, isWanted: boolean): readonly AsyncJob[] | undefined {
  const id = useTyped(search);
  const { data } = useRead(
    {
      queryKey: qk.jobs.one(id),
      queryFn: async () => requireQuerySuccess(await JobService.getAsyncJob(id)),
      refetchInterval: ({ state }) => (state.data ? POLL_MS : false),
    },
    isWanted && JOB_ID.test(id),
  );
  const job = id === search ? data?.data?.job : undefined;
  return useMemo(() => (job ? [job] : undefined), [job]);
}
