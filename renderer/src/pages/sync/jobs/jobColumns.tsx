/*
 * Builds the columns of the job table, with the choices for its three filters. Cells draw from the
 * whole job in the row, while the accessors give the table its column values. The menu at a row's
 * end does nothing to the job itself: it passes a question to `ask`, and the caller opens the
 * dialog.
 */
import { Trash2 } from 'lucide-react';
import type { TFunction } from 'i18next';
import { formatDateTime } from '#common/time.ts';
import { type AsyncJob, isJobActive, type JobAccount, type JobListAnswer } from '#page/api/JobService.ts';
import { Badge } from '#page/components/Badge.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { RowActionsMenu } from '#page/components/RowActionsMenu.tsx';
import { expandColumn } from '#page/components/table/expandColumn.tsx';
import { PINNED_ACTIONS_OF_OPENING } from '#page/components/table/pinned.ts';
import { tableColumns } from '#page/components/table/useTableModel.ts';
import { JobAccountsCell, JobTypeCell } from './JobCells.tsx';
import { JobStateCell, JobStateDot } from './JobState.tsx';
import { JobTypeIcon, jobTypeLabel } from './JobTypeIcon.tsx';

/**
 * What the user is asked to confirm: 'cancel' for an active job, 'remove' for any other.
 */
export interface JobQuestion {
  kind: 'cancel' | 'remove';
  jobId: string;
}

const column = tableColumns<AsyncJob>();

/**
 * The ids 'account', 'type' and 'state' are read by JobTable to build its query; under another id
 * a filter would silently have no effect. Missing choices become empty lists, so the columns can
 * be built before the first answer. Texts are translated here, hence a new `t` needs new columns.
 */
export function jobColumns(
  t: TFunction,
  { jobTypeList, jobStateList }: Pick<JobListAnswer, 'jobTypeList' | 'jobStateList'>,
  accounts: readonly JobAccount[],
  ask: (question: JobQuestion) => void,
) {
  return column.columns([
    expandColumn<AsyncJob>(),
    column.accessor(job => job.accountList?.[0]?.name ?? '', {
      id: 'account',
      header: t('sync:col.account'),
      meta: {
        filterVariant: 'select',
        filterOptions: accounts.map(({ id, name, type }) => ({
          value: id,
          label: name,
          icon: <ProviderLogo type={type} size="xs" />,
        })),
        cellClassName: 'h-12',
      },
      // The accessor holds just the first account's name, so the cell takes the job to reach the
      // others. The filter's values are account ids, not names, which works because the engine
      // does the filtering.
      cell: ({ row }) => <JobAccountsCell job={row.original} />,
    }),
    column.accessor('type', {
      header: t('sync:col.jobId'),
      size: 232,
      meta: {
        label: t('sync:col.type'),
        filterVariant: 'select',
        filterOptions: (jobTypeList ?? []).map(type => ({
          value: type,
          label: jobTypeLabel(type),
          icon: <JobTypeIcon type={type} />,
        })),
      },
      // The header speaks of the job's id, while the filter is labelled by type, since the type is
      // what it selects.
      cell: ({ row }) => <JobTypeCell job={row.original} />,
    }),
    column.accessor('state', {
      header: t('sync:col.status'),
      size: 104,
      meta: {
        label: t('sync:col.jobStatus'),
        filterVariant: 'select',
        filterOptions: (jobStateList ?? []).map(state => ({
          value: state,
          label: state,
          icon: <JobStateDot state={state} />,
        })),
      },
      cell: ({ row }) => <JobStateCell state={row.original.state} />,
    }),
    column.display({
      id: 'caller',
      header: t('sync:col.trigger'),
      size: 108,
      // Case doesn't matter: 'USER' and 'user' both read as by the user. A missing role, like any
      // other value, reads as by the system.
      cell: ({ row }) => (
        <Badge variant="secondary">
          {t(row.original.invokedRole?.toLowerCase() === 'user' ? 'sync:byUser' : 'sync:bySystem')}
        </Badge>
      ),
    }),
    column.display({
      id: 'updatedAt',
      header: t('sync:col.updatedAt'),
      size: 154,
      meta: { align: 'right', cellClassName: 'text-muted-foreground' },
      cell: ({ row }) => formatDateTime(row.original.updatedAt),
    }),
    column.display({
      id: 'elapsed',
      header: t('sync:col.runtime'),
      size: 80,
      meta: { align: 'right', cellClassName: 'text-muted-foreground' },
      // An empty string gets the dash too, which ?? would let through.
      cell: ({ row }) => row.original.elapsed || '—',
    }),
    column.display({
      id: 'actions',
      header: t('sync:col.actions'),
      size: 80,
      meta: { align: 'right', ...PINNED_ACTIONS_OF_OPENING },
      // One action per row, chosen by the job's state at the last read: an active job can be
      // cancelled, another one deleted.
      cell: ({ row: { original: job } }) => (
        <RowActionsMenu
          label={t('sync:col.actions')}
          actions={[
            isJobActive(job.state)
              ? { label: t('sync:cancel'), onSelect: () => ask({ kind: 'cancel', jobId: job.id }) }
              : {
                  label: t('sync:deleteTask'),
                  icon: <Trash2 aria-hidden />,
                  destructive: true,
                  onSelect: () => ask({ kind: 'remove', jobId: job.id }),
                },
          ]}
        />
      ),
    }),
  ]);
}
