/*
 * Reads one page of jobs from the engine at a steady interval and shows it as a compact list or a
 * full table. Page and column filters are part of the read, so the engine applies them; the search
 * text narrows just the rows that came back. Both layouts draw on one table model, one toolbar and
 * one pager. An action on a job is first kept as a question in state, which opens the confirmation
 * dialog.
 */
import { keepPreviousData } from '@tanstack/react-query';
import { type ColumnFiltersState, functionalUpdate, type PaginationState } from '@tanstack/react-table';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { jobListQuery } from '#page/api/jobListQuery.ts';
import type { AsyncJob, JobAccount, JobListAnswer } from '#page/api/JobService.ts';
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
import { JobConfirmation } from '../dialogs/JobConfirmation.tsx';
import { CompactJobList } from './CompactJobList.tsx';
import { jobColumns, type JobQuestion } from './jobColumns.tsx';
import { JobStepsPanel } from './JobStepsPanel.tsx';
import { jobTypeLabel } from './JobTypeIcon.tsx';

const POLL_MS = 5000;
const PAGE_SIZES = [10, 20, 50, 100];
/**
 * Kept outside the component so that its identity is stable: a new [] on every render would make
 * the memo of `jobs` run again each time.
 */
const NO_JOBS: readonly AsyncJob[] = [];
const NO_ANSWER: JobListAnswer = {};

/** One page of the engine's jobs, as fresh as five seconds. */
export function JobTable({ accounts, compact }: { accounts: readonly JobAccount[]; compact: boolean }) {
  const { t } = useTranslation('sync');
  const [columnFilters, setColumnFilters] = useState<ColumnFiltersState>([]);
  // The page index counts from 0, as in TanStack Table, and goes to the query as it is.
  const [pagination, setPagination] = useState<PaginationState>({ pageIndex: 0, pageSize: 20 });
  const [search, setSearch] = useState('');
  // Null means no dialog. The dialog is keyed by job id, so a question about another job starts
  // with fresh state.
  const [question, setQuestion] = useState<JobQuestion | null>(null);

  // A column without a filter gives '', so the query gets three strings in any case. The ids must
  // match the column ids in jobColumns.
  const filterOf = (id: string) => (columnFilters.find(filter => filter.id === id)?.value ?? '') as string;
  const [accountId, jobState, jobType] = [filterOf('account'), filterOf('state'), filterOf('type')];
  const { pageIndex, pageSize } = pagination;
  // On a new page or filter the previous rows stay in view until the new answer is there, instead
  // of an empty table.
  const read = useRead({
    ...jobListQuery(accountId, jobState, jobType, pageIndex, pageSize),
    refetchInterval: POLL_MS,
    placeholderData: keepPreviousData,
  });
  const answer = useLast(read.data?.data, NO_ANSWER);
  const listed = read.data?.data?.jobList ?? NO_JOBS;

  // The job's id, its type code and the translated label are searched, on the loaded page alone.
  // An empty query keeps the rows, as every string includes ''.
  const query = normalizeSearchQuery(search);
  const jobs = useMemo(
    () =>
      listed.filter(({ id, type }) => [id, type, jobTypeLabel(type)].some(text => text?.toLowerCase().includes(query))),
    [listed, query],
  );
  // Each answer brings new jobs, but mostly the same choices. The columns depend on the choices alone, since new
  // columns draw every cell anew.
  const { accountList, jobTypeList, jobStateList } = answer;
  // Accounts from the answer come first, then those from the props that it lacks: a1, a2 from the
  // answer and a2, a3 from the props give a1, a2, a3.
  const columns = useMemo(() => {
    const known = accountList ?? [];
    const others = accounts.filter(({ id }) => !known.some(account => account.id === id));
    return jobColumns(t, { jobTypeList, jobStateList }, [...known, ...others], setQuestion);
  }, [t, accountList, jobTypeList, jobStateList, accounts]);

  // The rows are taken as already filtered and paged, so the page count has to come from
  // `rowCount`: 45 jobs at 20 a page make 3 pages. Fresh data from a poll must not move the reader
  // to another page.
  const table = useTableModel<AsyncJob>({
    data: jobs,
    columns,
    // Expansion is kept by row id, so an opened row stays with its job when a later answer shifts
    // the order.
    getRowId: job => job.id,
    // Jobs have no sub-rows, without which TanStack Table would by default let no row expand.
    getRowCanExpand: () => true,
    enableSorting: false,
    manualFiltering: true,
    manualPagination: true,
    rowCount: answer.total ?? 0,
    autoResetPageIndex: false,
    state: { pagination, columnFilters },
    // The table hands over either a new value or a function of the old one; functionalUpdate takes
    // both.
    onPaginationChange: change => setPagination(last => functionalUpdate(change, last)),
    // A changed filter leads back to the first page, since page 4 of the old list may not exist in
    // a shorter one.
    onColumnFiltersChange: change => {
      setColumnFilters(last => functionalUpdate(change, last));
      setPagination(last => ({ ...last, pageIndex: 0 }));
    },
  });

  const toolbar = {
    search,
    onSearchChange: setSearch,
    searchPlaceholder: t('searchTasks'),
    enableFilters: true,
    onRefresh: read.reload,
    refreshSuccessMessage: t('refreshed'),
  };
  // Tells a list that is empty because of a filter or search from one without jobs.
  const emptyText = isNarrowed(table, search) ? t('common:state.noResults') : t('empty');
  const pager = (
    <DataTablePagination table={table} total={answer.total} pageSizeOptions={PAGE_SIZES} showRange={false} />
  );
  // The compact layout places its own error, loading and empty states, which DataTable gets as
  // props. The empty text waits until loading is over without an error, so that it isn't shown too
  // early.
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
